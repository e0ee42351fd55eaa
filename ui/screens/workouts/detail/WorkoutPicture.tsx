import type { RampTestLayout } from '#core/contract/records/checkpoint-records.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { heartStepTargets } from '#core/training/heart/heart-step-targets.ts'
import { wattsToBeat } from '#platform/ride/fitness-tests/ramp-test-result.ts'
import { FigureValue } from '../../../kit/FigureValue.tsx'
import { TimeInZones } from '../../../parts/figures/index.ts'
import { WorkoutProfile } from '../../../parts/profile/WorkoutProfile.tsx'
import { HeartTestSteps } from '../before-riding/HeartTestSteps.tsx'
import { RampTestNotes } from '../before-riding/RampTestNotes.tsx'
import type { RideBaseline } from '../before-riding/use-ride-baseline.ts'
import { detailFacts } from './detail-facts.ts'
import styles from './WorkoutPicture.module.css'

interface PictureProps {
  readonly workout: WorkoutSummary
  readonly ramp: RampTestLayout | undefined
  readonly rider: RideBaseline
}

/** A workout drawn, in numbers and step by step. */
export function WorkoutPicture({ workout, ramp, rider }: PictureProps) {
  const { ftpWatts } = rider
  const beatWatts = wattsToBeat(ftpWatts)
  return (
    <>
      <WorkoutProfile
        size="large"
        steps={workout.steps}
        {...(ramp
          ? {
              continues: ramp,
              beatPct: (beatWatts / ftpWatts) * 100,
              label: `${beatWatts} W for a minute beats ${ftpWatts} W`,
            }
          : {})}
      />
      <dl className={styles.facts}>
        {detailFacts(workout, ramp, rider).map((fact) => (
          <FigureValue key={fact.label} size="large" {...fact} />
        ))}
      </dl>
      <Notes workout={workout} ramp={ramp} rider={rider} />
    </>
  )
}

function Notes({ workout, ramp, rider }: PictureProps) {
  const { steps, test } = workout
  const { ftpWatts, maxHeartRateBpm, heldTarget } = rider
  if (ramp) {
    return <RampTestNotes steps={steps} shape={ramp} ftpWatts={ftpWatts} beatWatts={wattsToBeat(ftpWatts)} />
  }
  if (steps.every((step) => step.kind === 'free')) return null
  const held = steps.find((step) => step.kind === 'heart')
  if (!held) return <TimeInZones secondsInZone={workout.secondsInZone} label="Time in each zone" />
  return (
    <HeartTestSteps
      steps={steps}
      ftpWatts={ftpWatts}
      targets={heartStepTargets(held, ftpWatts, maxHeartRateBpm, heldTarget)}
      maxHeartRateBpm={maxHeartRateBpm}
      isTest={test === 'heart'}
    />
  )
}
