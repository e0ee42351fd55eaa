import { stepPcts } from '../../training/workouts/workout-targets.ts'
import { shiftStepIntensity } from './draft-intensity.ts'
import { deleteSteps } from './draft-structure.ts'
import { editorLimits } from './editor-limits.ts'
import { fitDraftLength } from './fit-draft-length.ts'
import { changeSteps, draftSeconds, type WorkoutDraft } from './workout-draft.ts'

const { minStepSeconds, maxTotalSeconds, minPct, maxPct } = editorLimits

/** A limit of a rider's own workout that one from elsewhere may go beyond. */
export type DraftLimit = 'lowest' | 'highest' | 'shortest' | 'longest'

/** Workouts from elsewhere keep none of the editor's limits: the draft as it can be edited and saved. */
export function draftWithinLimits(draft: WorkoutDraft): {
  readonly draft: WorkoutDraft
  readonly exceeded: readonly DraftLimit[]
} {
  const places = [...draft.steps.keys()]
  const rideable = changeSteps(draft, places, (step) => ({
    ...shiftStepIntensity(step, 0),
    seconds: Math.max(minStepSeconds, step.seconds),
  }))
  // thousands of steps are too long even when each is as short as may be
  const fewer = deleteSteps(rideable, places.slice(maxTotalSeconds / minStepSeconds))
  const isTooLong = draftSeconds(rideable) > maxTotalSeconds
  const fitted = isTooLong ? fitDraftLength(fewer, maxTotalSeconds, [], false) : undefined

  const targets = draft.steps.flatMap(stepPcts)
  const exceeded: Readonly<Record<DraftLimit, boolean>> = {
    lowest: targets.some((pct) => pct < minPct),
    highest: targets.some((pct) => pct > maxPct),
    shortest: draft.steps.some((step) => step.seconds < minStepSeconds),
    longest: isTooLong,
  }
  const limits = Object.keys(exceeded) as DraftLimit[]
  return { draft: fitted ?? fewer, exceeded: limits.filter((limit) => exceeded[limit]) }
}
