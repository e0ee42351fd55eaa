import { isEasyStep } from '../easy-step.ts'
import { editorLimits } from './editor-limits.ts'
import { draftSeconds, selectedIndices, type WorkoutDraft } from './workout-draft.ts'

const { minStepSeconds } = editorLimits

/**
 * The draft at that length while the protected steps keep theirs, or nothing when it can't be had. Easy riding gives
 * and takes first; the protected steps give only when `alsoProtected` says so.
 */
export function fitDraftLength(
  draft: WorkoutDraft,
  targetSeconds: number,
  protectedSelection: readonly number[],
  alsoProtected: boolean,
): WorkoutDraft | undefined {
  const change = targetSeconds - draftSeconds(draft)
  if (change === 0) return draft
  const kept = selectedIndices(draft, protectedSelection)
  const candidates = draft.steps.map((_, index) => index).filter((index) => !kept.includes(index))
  const easy = candidates.filter((index) => isEasyStep(draft.steps[index]!))
  const lengths = draft.steps.map((step) => step.seconds)

  if (change > 0) {
    const [longest] = longestFirst(lengths, easy.length > 0 ? easy : candidates)
    if (longest === undefined) return undefined
    lengths[longest]! += change
  } else {
    const half = (index: number) => Math.max(minStepSeconds, Math.ceil(draft.steps[index]!.seconds / 2))
    const shortest = () => minStepSeconds
    let left = takeLongestFirst(lengths, easy, -change, half)
    if (alsoProtected) left = takeEvenly(lengths, kept, left, shortest)
    left = takeLongestFirst(lengths, easy, left, shortest)
    left = takeEvenly(lengths, candidates, left, shortest)
    if (left > 0) return undefined
  }
  const steps = draft.steps.map((step, index) => {
    const seconds = lengths[index]!
    return seconds === step.seconds ? step : { ...step, seconds }
  })
  return { ...draft, steps }
}

/** Of equal lengths the later step first. */
function longestFirst(lengths: readonly number[], indices: readonly number[]): number[] {
  return indices.toSorted((a, b) => lengths[b]! - lengths[a]! || b - a)
}

// Both take seconds out of `lengths` and tell how many are still to be found.

function takeLongestFirst(
  lengths: number[],
  indices: readonly number[],
  amount: number,
  floorOf: (index: number) => number,
): number {
  let left = amount
  for (const index of longestFirst(lengths, indices)) {
    const taken = Math.min(left, Math.max(0, lengths[index]! - floorOf(index)))
    lengths[index]! -= taken
    left -= taken
  }
  return left
}

function takeEvenly(
  lengths: number[],
  indices: readonly number[],
  amount: number,
  floorOf: (index: number) => number,
): number {
  const roomOf = (index: number) => Math.max(0, lengths[index]! - floorOf(index))
  const giving = indices.filter((index) => roomOf(index) > 0)
  const room = giving.reduce((sum, index) => sum + roomOf(index), 0)
  if (room === 0) return amount
  const wanted = Math.min(amount, room)
  let taken = 0
  for (const index of giving) {
    const share = Math.floor((wanted * roomOf(index)) / room)
    lengths[index]! -= share
    taken += share
  }
  // what rounding lost comes from the last steps
  for (const index of giving.toReversed()) {
    const rest = Math.min(wanted - taken, roomOf(index))
    lengths[index]! -= rest
    taken += rest
  }
  return amount - wanted
}
