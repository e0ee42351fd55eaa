import { customWorkoutLimits } from '#core/contract/records/limits.ts'
import type { CustomWorkoutInput, Workout } from '#core/contract/records/workout-records.ts'
import type { NewWorkoutDraft } from '#core/workouts/composer/new-workout-draft.ts'
import { type DraftLimit, draftWithinLimits } from '#core/workouts/editing/draft-within-limits.ts'
import { draftFromSteps, draftTexts } from '#core/workouts/editing/workout-draft.ts'
import { workoutOwnerKind } from '#core/workouts/workout-owner.ts'
import { createEditorState, type EditorState } from './editor-state.ts'

/** What the editor was opened on: one of the library, or one that is yet to be made. */
export type EditedWorkout =
  { readonly workout: Workout; readonly basedOn?: Workout | undefined } | { readonly made: NewWorkoutDraft }

/** What the editor begins with, and the limits that the workout had to be changed for. */
export function openEdited(edited: EditedWorkout): {
  readonly first: EditorState
  readonly exceeded: readonly DraftLimit[]
} {
  if ('made' in edited) {
    const { name, steps } = edited.made
    return { first: createEditorState(name, draftFromSteps(steps, [])), exceeded: [] }
  }
  const { workout } = edited
  const name = isOwn(workout) ? workout.name : customWorkoutName(workout.name)
  const { draft, exceeded } = draftWithinLimits(draftFromSteps(workout.steps, workout.texts))
  return { first: createEditorState(name, draft), exceeded }
}

/** Changes a workout that the rider made. Of any other one it makes a copy of theirs. */
export function saveRequestOf(edited: EditedWorkout, { name, draft }: EditorState): CustomWorkoutInput {
  const changed = { name: name.trim(), steps: [...draft.steps], texts: draftTexts(draft) }
  if ('made' in edited) {
    const { made } = edited
    return made.from === 'description' ? { ...changed, description: made.description } : changed
  }
  const { id, basedOnId } = edited.workout
  if (!isOwn(edited.workout)) return { ...changed, basedOnId: id }
  return { ...changed, id, ...(basedOnId ? { basedOnId } : {}) }
}

/** Whether another computer has saved the workout since the editor was opened on it. */
export function isOvertaken(edited: EditedWorkout, stored: Workout | undefined): boolean {
  if (!('workout' in edited) || !stored) return false
  const { name, contentHash } = edited.workout
  // a new name alone leaves the hash as it was
  return stored.contentHash !== contentHash || stored.name !== name
}

/** Whether saving changes this very workout. */
export function isOwn(workout: Workout): boolean {
  return workoutOwnerKind(workout) === 'custom'
}

function customWorkoutName(name: string): string {
  const cut = `Custom ${name}`.slice(0, customWorkoutLimits.name)
  // half an emoji is none
  return cut.replace(/[\uD800-\uDBFF]$/, '').trimEnd()
}
