import { useState } from 'react'
import { orLog } from '#core/base/or-log.ts'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { FirstRunStepProps } from '../flow/step-props.ts'
import { useFirstRunRecorder } from '../flow/use-first-run-recorder.ts'
import { StagePage } from '../stage/StagePage.tsx'
import { AfterRideQuestions } from './AfterRideQuestions.tsx'
import { type ReadFirstRide, readFirstRide } from './read-first-ride.ts'

/** Sums the first ride up, and asks how hard it felt. */
export function AfterRideStep({ next, go }: FirstRunStepProps) {
  const services = usePlatform()
  const today = useToday()
  const { run, errorOf } = useOperations<'ride'>()
  const [read, setRead] = useState<ReadFirstRide>()
  const recordEnd = useFirstEnd()
  useMountEffect(() => {
    const spec = { key: 'ride', operation: 'firstRide', failure: 'Couldn’t read your ride' } as const
    void run(spec, () => readFirstRide(services, today)).then((result) => {
      if (!result.ok) return
      if (!result.value) {
        go('firstRide')
        return
      }
      recordEnd(result.value.ride)
      setRead(result.value)
    })
  })
  const error = errorOf('ride')
  return (
    <StagePage carry="Saved" wash="warm">
      {error && <FormAlert>{error}</FormAlert>}
      {!error && !read && <LoadingLine>Reading your ride…</LoadingLine>}
      {read && <AfterRideQuestions read={read} onNext={next} />}
    </StagePage>
  )
}

/** The ride is the first one from here on. */
function useFirstEnd(): (ride: RideWithSamples) => void {
  const { onboarding } = usePlatform()
  const record = useFirstRunRecorder()
  return ({ id, metrics, endedEarly }) => {
    if (onboarding.state.get().firstRideId) return
    record('ride.first-end', { minutes: Math.round(metrics.durationSeconds / 60), endedEarly })
    void orLog(onboarding.keepRunAnswers({ firstRideId: id }), '[first run] could not keep the first ride')
  }
}
