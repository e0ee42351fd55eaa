import { present } from '#core/base/present.ts'
import { rideLimits } from '#core/contract/records/limits.ts'
import type { RideSample, RrInterval } from '#core/contract/records/ride-records.ts'
import type { LiveFrame } from '#core/devices/records.ts'
import {
  impliedWorkoutSecond,
  sampleWorkoutSeconds,
  type WorkoutPlace,
} from '#core/training/workouts/workout-seconds.ts'
import type { CourseTarget } from '../course/ride-course.ts'
import type { WorkoutTimeline } from '../course/workout-timeline.ts'

/** The seconds and heart beats of a ride. Both lists only ever grow. */
interface RideRecording {
  readonly samples: readonly RideSample[]
  readonly rr: readonly RrInterval[]
  second(second: RiddenSecond): RideSample
  /** The beats of a frame that came during the second that now runs. */
  beats(frame: LiveFrame): void
}

interface RiddenSecond {
  readonly startedAt: number
  readonly frame: LiveFrame | undefined
  readonly target: CourseTarget
  readonly timeline: WorkoutTimeline
  readonly place: { readonly stepIndex: number; readonly second: number }
}

const longestBeatMs = 5000

export function createRideRecording(
  known: { readonly samples: readonly RideSample[]; readonly rr?: readonly RrInterval[] | undefined },
  timeline: WorkoutTimeline,
): RideRecording {
  const samples = [...known.samples]
  const rr = [...(known.rr ?? [])]
  let previous: WorkoutPlace | undefined = lastPlace(samples, timeline)

  return {
    samples,
    rr,
    second({ startedAt, frame, target, timeline: { starts }, place }) {
      const isImplied = place.second === impliedWorkoutSecond(place.stepIndex, previous, starts)
      previous = place
      const sample = present<RideSample>({
        t: samples.length,
        timestamp: startedAt,
        powerWatts: frame?.powerWatts,
        cadenceRpm: frame?.cadenceRpm,
        heartRateBpm: frame?.heartRateBpm,
        speedKph: frame?.speedKph,
        targetWatts: target.watts,
        targetHeartRateBpm: target.bpm,
        stepIndex: place.stepIndex,
        workoutSecond: isImplied ? undefined : place.second,
      })
      samples.push(sample)
      return sample
    },
    beats({ rrIntervalsMs = [] }) {
      for (const ms of rrIntervalsMs) {
        if (ms > 0 && ms <= longestBeatMs && rr.length < rideLimits.rrIntervals) rr.push([samples.length, ms])
      }
    },
  }
}

function lastPlace(samples: readonly RideSample[], { steps }: WorkoutTimeline): WorkoutPlace | undefined {
  const second = sampleWorkoutSeconds(samples, steps).at(-1)
  return second === undefined ? undefined : { stepIndex: samples.at(-1)?.stepIndex, second }
}
