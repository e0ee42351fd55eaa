/*
 * Copies, moves, deletes and splits steps while keeping each cue with the step it belongs to.
 * Copying, moving and deleting are written as a list of old indices, which rearrangeSteps turns
 * into a new draft, renumbering the cues on the way. Splitting makes new steps, so it works out
 * the cue places itself. An edit that can't be done, or that would change nothing, returns the
 * draft it was given, and callers such as deleteSelectedLocked compare by identity to notice that.
 */
import { groupBy } from '../../base/group-by.ts'
import { clamp, roundTo, sumOfValues } from '../../base/statistics.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { snapSeconds, snapSecondsDown } from './draft-lengths.ts'
import { editorLimits } from './editor-limits.ts'
import { type DraftCue, draftSeconds, selectedIndices, type WorkoutDraft } from './workout-draft.ts'

const { minStepSeconds, maxTotalSeconds, secondsSnap } = editorLimits

/** The steps at these places, in this order; the cues of each come along, as often as it is listed. */
function rearrangeSteps({ steps, cues }: WorkoutDraft, order: readonly number[]): WorkoutDraft {
  // Cues refer to steps by index, so any new order must renumber them. An index listed twice
  // copies its cues, and one left out drops them.
  const cuesOf = groupBy(cues, (cue) => cue.stepIndex)
  return {
    steps: order.map((index) => steps[index]!),
    cues: order.flatMap((index, stepIndex) =>
      (cuesOf.get(index) ?? []).map((cue) => ({ ...cue, stepIndex })),
    ),
  }
}

/** Whether one more step fits into the workout. */
export function hasRoom(draft: WorkoutDraft): boolean {
  return draftSeconds(draft) + minStepSeconds <= maxTotalSeconds
}

/** Copies the selection to a place between the steps, shortened to what the workout has room for. */
export function duplicateSteps(
  draft: WorkoutDraft,
  selection: readonly number[],
  position: number,
): { readonly draft: WorkoutDraft; readonly inserted: readonly number[] } {
  const selected = selectedIndices(draft, selection)
  const room = maxTotalSeconds - draftSeconds(draft)
  // Every copy needs at least the shortest length, so too little room for that inserts nothing
  // rather than a part of the selection.
  if (selected.length === 0 || room < minStepSeconds * selected.length) return { draft, inserted: [] }
  const at = clamp(Math.round(position), 0, draft.steps.length)
  const copied = rearrangeSteps(draft, draft.steps.map((_, index) => index).toSpliced(at, 0, ...selected))
  const lengths = squeezeLengths(
    selected.map((index) => draft.steps[index]!.seconds),
    room,
  )
  const steps = copied.steps.map((step, index) => {
    // Outside the inserted block the lookup finds nothing, also for the negative places before it,
    // and the step keeps its length.
    const seconds = lengths[index - at] ?? step.seconds
    return seconds === step.seconds ? step : { ...step, seconds }
  })
  return { draft: { ...copied, steps }, inserted: selected.map((_, place) => at + place) }
}

function squeezeLengths(lengths: readonly number[], room: number): readonly number[] {
  const sum = sumOfValues(lengths)
  if (sum <= room) return lengths
  // Lengths of 600 and 300 with room for 100 become 65 and 30. Raising tiny shares to the minimum
  // can overshoot: 1000, 5 and 5 first become 95, 5 and 5, and the loop then takes 5 from the
  // longest to reach 100.
  const squeezed = lengths.map((length) => Math.max(minStepSeconds, snapSecondsDown((length * room) / sum)))
  while (sumOfValues(squeezed) > snapSecondsDown(room)) {
    const longest = Math.max(...squeezed)
    if (longest <= minStepSeconds) break
    squeezed[squeezed.indexOf(longest)] = longest - secondsSnap
  }
  return squeezed
}

/** Moves the selection as one block; the position counts in the draft before the move. */
export function moveSteps(
  draft: WorkoutDraft,
  selection: readonly number[],
  position: number,
): { readonly draft: WorkoutDraft; readonly moved: readonly number[] } {
  const selected = selectedIndices(draft, selection)
  const at = clamp(Math.round(position), 0, draft.steps.length)
  const others = draft.steps.map((_, index) => index).filter((index) => !selected.includes(index))
  // Selected steps before the target leave gaps that pull it forward: moving 1 and 2 to position 4
  // gives a start of 2 among the others 0, 3, 4, and so the order 0, 3, 1, 2, 4.
  const start = at - selected.filter((index) => index < at).length
  const order = others.toSpliced(start, 0, ...selected)
  if (order.every((index, place) => index === place)) return { draft, moved: selected }
  return { draft: rearrangeSteps(draft, order), moved: selected.map((_, place) => start + place) }
}

/** A workout keeps at least one step: deleting all of them deletes none. */
export function deleteSteps(draft: WorkoutDraft, selection: readonly number[]): WorkoutDraft {
  const selected = selectedIndices(draft, selection)
  if (selected.length === 0 || selected.length === draft.steps.length) return draft
  return rearrangeSteps(
    draft,
    draft.steps.map((_, index) => index).filter((index) => !selected.includes(index)),
  )
}

export function canSplitStep(step: WorkoutStep): boolean {
  return step.seconds >= 2 * minStepSeconds
}

/** Halves every selected step that is long enough. */
export function splitSteps(
  draft: WorkoutDraft,
  selection: readonly number[],
): { readonly draft: WorkoutDraft; readonly halves: readonly number[] } {
  const split = new Set(
    selectedIndices(draft, selection).filter((index) => canSplitStep(draft.steps[index]!)),
  )
  if (split.size === 0) return { draft, halves: [] }
  const steps: WorkoutStep[] = []
  const halves: number[] = []
  // Holds the new place of each old step, or of its first half, for the cues to look up below.
  const newPlaces = draft.steps.map((step, index) => {
    const place = steps.length
    if (!split.has(index)) {
      steps.push(step)
      return place
    }
    halves.push(place, place + 1)
    steps.push(...halveStep(step))
    return place
  })
  const cues = draft.cues.map((cue): DraftCue => {
    const place = newPlaces[cue.stepIndex]
    if (place === undefined) return cue
    const firstSeconds = steps[place]!.seconds
    // A cue exactly on the cut belongs to the second half, at offset 0.
    const isInSecondHalf = split.has(cue.stepIndex) && cue.offsetSeconds >= firstSeconds
    return isInSecondHalf
      ? { ...cue, stepIndex: place + 1, offsetSeconds: cue.offsetSeconds - firstSeconds }
      : { ...cue, stepIndex: place }
  })
  return { draft: { steps, cues }, halves }
}

function halveStep(step: WorkoutStep): readonly [WorkoutStep, WorkoutStep] {
  // The second half takes the remainder, so the total stays exact: 15 seconds become 10 and 5. The
  // clamp needs a step of at least two minimum lengths, which canSplitStep has checked.
  const first = clamp(snapSeconds(step.seconds / 2), minStepSeconds, step.seconds - minStepSeconds)
  const second = step.seconds - first
  if (step.kind !== 'ramp') {
    return [
      { ...step, seconds: first },
      { ...step, seconds: second },
    ]
  }
  // The cut lies on the old slope: 50 to 80 over 15 seconds, cut after 10, meets at 70.
  const middlePct = roundTo(step.fromPct + ((step.toPct - step.fromPct) * first) / step.seconds, 2)
  return [
    { ...step, seconds: first, toPct: middlePct },
    { ...step, seconds: second, fromPct: middlePct },
  ]
}
