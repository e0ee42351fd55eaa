import { clampLengthDelta, resizeStepsBy } from './draft-lengths.ts'
import { deleteSteps, duplicateSteps } from './draft-structure.ts'
import { editorLimits } from './editor-limits.ts'
import { fitDraftLength } from './fit-draft-length.ts'
import type { WorkoutDraft } from './workout-draft.ts'

const { secondsSnap } = editorLimits

/** What a workout must last in seconds; nothing while its length is free. */
export type LockedSeconds = number | undefined

/** The draft at its locked length, or nothing when the other steps can't make up for the selected ones. */
export function keepLockedLength(
  draft: WorkoutDraft,
  selection: readonly number[],
  locked: LockedSeconds,
): WorkoutDraft | undefined {
  return locked === undefined ? draft : fitDraftLength(draft, locked, selection, false)
}

export function insertCopiesLocked(
  draft: WorkoutDraft,
  indices: readonly number[],
  position: number,
  locked: LockedSeconds,
): { readonly draft: WorkoutDraft; readonly inserted: readonly number[] } {
  const copied = duplicateSteps(draft, indices, position)
  if (locked === undefined || copied.inserted.length === 0) return copied
  const fitted = fitDraftLength(copied.draft, locked, copied.inserted, true)
  return fitted ? { draft: fitted, inserted: copied.inserted } : { draft, inserted: [] }
}

export function deleteSelectedLocked(
  draft: WorkoutDraft,
  selection: readonly number[],
  locked: LockedSeconds,
): WorkoutDraft {
  const rest = deleteSteps(draft, selection)
  if (locked === undefined || rest === draft) return rest
  return fitDraftLength(rest, locked, [], false) ?? draft
}

interface LockedResize {
  readonly draft: WorkoutDraft
  readonly allowed: number
  /** The lock, and no other limit, cut the change short. */
  readonly held: boolean
}

/** Changes the length of the selected steps by as much of `delta` as the limits and the lock let through. */
export function resizeSelectedLocked(
  draft: WorkoutDraft,
  selection: readonly number[],
  delta: number,
  locked: LockedSeconds,
): LockedResize {
  const wanted = clampLengthDelta(draft, selection, delta)
  const resized = (change: number) =>
    keepLockedLength(resizeStepsBy(draft, selection, change), selection, locked)
  const whole = wanted === 0 ? draft : resized(wanted)
  if (whole) return { draft: whole, allowed: wanted, held: false }

  // whatever fits, all that is less fits too
  const direction = Math.sign(wanted) * secondsSnap
  let best = { draft, allowed: 0, held: true }
  let [low, high] = [1, Math.ceil(Math.abs(wanted) / secondsSnap) - 1]
  while (low <= high) {
    const middle = Math.floor((low + high) / 2)
    const allowed = middle * direction
    const fitting = resized(allowed)
    if (fitting) {
      best = { draft: fitting, allowed, held: true }
      low = middle + 1
    } else {
      high = middle - 1
    }
  }
  return best
}
