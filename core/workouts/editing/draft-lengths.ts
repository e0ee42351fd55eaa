/*
 * Changes how long the selected steps last while keeping each changed step at or above the
 * shortest length and growth inside the total the workout may have. Lengths are edited on a grid
 * of secondsSnap. resizeStepsBy first asks clampLengthDelta for the part of a change that fits,
 * then applies just that part through `lengthened`, which clampLengthDelta also uses to try out a
 * growth.
 */
import { clamp } from '../../base/statistics.ts'
import { secondsOf } from '../../training/rides/seconds-of.ts'
import { editorLimits } from './editor-limits.ts'
import { changeSteps, draftSeconds, selectedIndices, type WorkoutDraft } from './workout-draft.ts'

const { minStepSeconds, maxTotalSeconds, secondsSnap } = editorLimits

export function snapSeconds(seconds: number): number {
  return Math.round(seconds / secondsSnap) * secondsSnap
}

export function snapSecondsDown(seconds: number): number {
  return Math.floor(seconds / secondsSnap) * secondsSnap
}

/** Gives every selected step the same length, as far as the workout has room. */
export function resizeStepsTo(
  draft: WorkoutDraft,
  selection: readonly number[],
  seconds: number,
): WorkoutDraft {
  const selected = selectedIndices(draft, selection)
  if (selected.length === 0) return draft
  const others = draft.steps.filter((_, index) => !selected.includes(index))
  const share = snapSecondsDown((maxTotalSeconds - secondsOf(others)) / selected.length)
  // With 8900 of 9000 seconds taken by the others, two steps asked for 600 get 50 each. The inner
  // maximum keeps the range valid when the share is below the shortest step.
  const length = clamp(snapSeconds(seconds), minStepSeconds, Math.max(minStepSeconds, share))
  return changeSteps(draft, selected, (step) => ({ ...step, seconds: length }))
}

/** How much of a change of length every selected step can take. */
export function clampLengthDelta(draft: WorkoutDraft, selection: readonly number[], delta: number): number {
  const selected = selectedIndices(draft, selection)
  if (selected.length === 0) return 0
  const wanted = snapSeconds(delta)
  if (wanted <= 0) {
    const longest = Math.max(...selected.map((index) => draft.steps[index]!.seconds))
    // The longest step decides: 40 and 20 seconds with a minimum of 5 can lose 35, and
    // `lengthened` stops the shorter one at 5. Adding 0 turns -0 into 0.
    return Math.max(wanted, Math.min(0, snapSeconds(minStepSeconds - longest))) + 0
  }
  const room = snapSecondsDown((maxTotalSeconds - draftSeconds(draft)) / selected.length)
  let allowed = clamp(room, 0, wanted)
  // lengths off the grid may grow by more than the change itself
  while (allowed > 0 && draftSeconds(lengthened(draft, selected, allowed)) > maxTotalSeconds) {
    allowed -= secondsSnap
  }
  return allowed
}

export function resizeStepsBy(
  draft: WorkoutDraft,
  selection: readonly number[],
  delta: number,
): WorkoutDraft {
  const allowed = clampLengthDelta(draft, selection, delta)
  return allowed === 0 ? draft : lengthened(draft, selection, allowed)
}

function lengthened(draft: WorkoutDraft, selection: readonly number[], delta: number): WorkoutDraft {
  return changeSteps(draft, selection, (step) => ({
    ...step,
    seconds: Math.max(minStepSeconds, snapSeconds(step.seconds + delta)),
  }))
}
