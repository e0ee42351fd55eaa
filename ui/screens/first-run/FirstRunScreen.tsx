import { useEffect, useState } from 'react'
import { untilValue } from '#core/base/until-value.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { GoalsFailedNotice } from '../../parts/goals/GoalsFailedNotice.tsx'
import { useAreLoaded } from '../../parts/services/use-are-loaded.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useWay } from '../../parts/way/way.ts'
import { ClassicRun, StageRun } from './flow/Run.tsx'
import { StageHost } from './stage/StageHost.tsx'
import { StagePage } from './stage/StagePage.tsx'

/** Leads a new rider from the first start to a first ride. */
export function FirstRunScreen() {
  const { firstRunLook } = usePlatform()
  const look = useObservableValue(firstRunLook.look)
  const known = useRiderKnown()
  useEffect(() => void firstRunLook.decide(), [firstRunLook])
  if (look === undefined || !known) return <Waiting stage={look === 'stage'} />
  return look === 'stage' ? <StageRun /> : <ClassicRun />
}

/** Which questions come depends on what was answered already. A week that can't be read keeps nobody out. */
function useRiderKnown(): boolean {
  const { onboarding, goals, week, athlete } = usePlatform()
  const areLoaded = useAreLoaded(onboarding, goals, athlete)
  const hasWeek = useObservableValue(week.loaded)
  const weekFailure = useObservableValue(week.loadError)
  return useTrainerKnown() && areLoaded && (hasWeek || weekFailure !== undefined)
}

const longestDeviceWaitMs = 3000

/** A run that goes on would look for the trainer again that it has found. */
function useTrainerKnown(): boolean {
  const { devices } = usePlatform()
  const { route } = useWay()
  const [isKnown, setKnown] = useState(() => {
    const place = route.get()
    const goesOn = place.screen === 'firstRun' && place.step !== undefined
    return !goesOn || !devices || devices.isPairedKnown.get()
  })
  useEffect(() => {
    if (isKnown || !devices) return
    const wait = untilValue(devices.isPairedKnown, true, AbortSignal.timeout(longestDeviceWaitMs))
    void wait.then(() => setKnown(true))
  }, [isKnown, devices])
  return isKnown
}

function Waiting({ stage }: { readonly stage: boolean }) {
  const goalsFailed = useObservableValue(usePlatform().goals.loadError) !== undefined
  const page = (
    <StagePage>{goalsFailed ? <GoalsFailedNotice /> : <LoadingLine>Loading…</LoadingLine>}</StagePage>
  )
  return stage ? <StageHost>{page}</StageHost> : page
}
