import { useCallback, useMemo, useState } from 'react'
import { hasRoom, splitSteps } from '#core/workouts/editing/draft-structure.ts'
import {
  deleteSelectedLocked,
  insertCopiesLocked,
  keepLockedLength,
  type LockedSeconds,
} from '#core/workouts/editing/locked-length.ts'
import { draftSeconds, type WorkoutDraft } from '#core/workouts/editing/workout-draft.ts'
import { useStateWithLatest } from '../../kit/hooks/use-state-with-latest.ts'
import { type EditorAction, type EditorState, editorReducer } from './editor-state.ts'
import { openRandomizer, type RandomizerSession, randomSteps } from './inspector/randomizer-session.ts'
import { limitWords } from './step-words.ts'

export type WorkoutEditing = ReturnType<typeof useWorkoutEditing>

/** The editor's state, and everything that the rider can do to it. */
export function useWorkoutEditing(first: EditorState) {
  const [state, changeState, latest] = useStateWithLatest(first)
  const [isLocked, setLocked] = useState(false)
  const [randomizer, changeRandomizer, latestRandomizer] = useStateWithLatest<RandomizerSession | undefined>(
    undefined,
  )
  const dispatch = useCallback(
    (action: EditorAction) => changeState((now) => editorReducer(now, action)),
    [changeState],
  )

  /** Why the draft took no further step. */
  const [refusal, setRefusal] = useState<{ readonly draft: WorkoutDraft; readonly reason: string }>()

  const actions = useMemo(() => {
    const lockOf = (draft: WorkoutDraft): LockedSeconds => (isLocked ? draftSeconds(draft) : undefined)
    const showRandom = (session: RandomizerSession) => {
      const { draft, made } = randomSteps(session)
      changeRandomizer(() => session)
      dispatch({ type: 'preview', draft, selection: made })
    }
    return {
      /** False when the locked length refuses the change. */
      change(changed: WorkoutDraft, continues = false): boolean {
        const { draft, selection } = latest()
        const kept = keepLockedLength(changed, selection, lockOf(draft))
        if (!kept) return false
        dispatch({ type: 'commit', draft: kept, continues })
        return true
      },

      /** Copies the step before the boundary; before the first step that one itself. */
      insertAt(boundary: number) {
        const { draft } = latest()
        const copied = Math.min(Math.max(0, boundary - 1), draft.steps.length - 1)
        const { draft: next, inserted } = insertCopiesLocked(draft, [copied], boundary, lockOf(draft))
        if (inserted.length > 0) dispatch({ type: 'commit', draft: next, selection: inserted })
        else setRefusal({ draft, reason: hasRoom(draft) ? limitWords.locked : limitWords.longest })
      },

      deleteSelected() {
        const { draft, selection } = latest()
        const next = deleteSelectedLocked(draft, selection, lockOf(draft))
        if (next !== draft) dispatch({ type: 'commit', draft: next, selection: [] })
      },

      split(steps?: readonly number[]) {
        const { draft, selection } = latest()
        const { draft: next, halves } = splitSteps(draft, steps ?? selection)
        if (halves.length > 0) dispatch({ type: 'commit', draft: next, selection: halves })
      },

      openRandom() {
        const { draft, selection } = latest()
        const session = openRandomizer(draft, selection)
        if (session) showRandom(session)
      },
      showRandom,
      endRandom(outcome: 'commit' | 'cancel') {
        const session = latestRandomizer()
        if (!session) return
        changeRandomizer(() => undefined)
        dispatch({ type: 'endGesture', outcome })
        if (outcome === 'cancel') dispatch({ type: 'selectMany', indices: session.run })
      },
    }
  }, [isLocked, latest, dispatch, changeRandomizer, latestRandomizer])

  const toggleLock = useCallback(() => setLocked((locked) => !locked), [])
  const locked: LockedSeconds = isLocked ? draftSeconds(state.gestureBase ?? state.draft) : undefined
  const refused = refusal?.draft === state.draft ? refusal.reason : undefined
  return { state, latest, dispatch, locked, toggleLock, randomizer, refused, ...actions }
}
