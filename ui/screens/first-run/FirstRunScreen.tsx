import { useEffect } from 'react'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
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

/** Which questions come depends on what was answered already. */
function useRiderKnown(): boolean {
  const { onboarding, goals, week, athlete } = usePlatform()
  const loaded = [onboarding, goals, week, athlete].map((store) => store.loaded)
  // biome-ignore lint/correctness/useHookAtTopLevel: the same four each time
  return loaded.map((cell) => useObservableValue(cell)).every(Boolean)
}

function Waiting({ stage }: { readonly stage: boolean }) {
  const line = <LoadingLine>Loading…</LoadingLine>
  return stage ? <StageHost>{line}</StageHost> : <StagePage>{line}</StagePage>
}
