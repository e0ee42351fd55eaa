import { expect, it } from 'vitest'
import { draftFromSteps, type WorkoutDraft } from '#core/workouts/editing/workout-draft.ts'
import {
  canUndo,
  createEditorState,
  type EditorAction,
  type EditorState,
  editorReducer,
  hasUnsavedChanges,
} from './editor-state.ts'

const draftOf = (steps: number, pct = 60): WorkoutDraft =>
  draftFromSteps(
    Array.from({ length: steps }, () => ({ kind: 'steady', seconds: 60, pct }) as const),
    [],
  )
const after = (state: EditorState, ...actions: readonly EditorAction[]) =>
  actions.reduce(editorReducer, state)
const first = draftOf(3)
const opened = createEditorState('Mine', first)

it('undoes up to 200 edits, and knows when all are saved', () => {
  const drafts = Array.from({ length: 250 }, (_, index) => draftOf(3, 30 + index))
  const edited = after(opened, ...drafts.map((draft) => ({ type: 'commit', draft }) as const))
  expect(edited.past).toHaveLength(200)
  const undone = after(edited, ...Array.from({ length: 201 }, () => ({ type: 'undo' }) as const))
  expect(undone.draft).toBe(drafts[49])

  const once = after(opened, { type: 'commit', draft: drafts[0]! }, { type: 'rename', name: ' Mine ' })
  expect(hasUnsavedChanges(once)).toBe(true)
  expect(hasUnsavedChanges(after(once, { type: 'undo' }))).toBe(false)
  const saved = after(once, { type: 'saved', draft: once.draft, name: 'Mine' })
  expect([hasUnsavedChanges(saved), canUndo(saved)]).toEqual([false, true])
  expect(hasUnsavedChanges(after(saved, { type: 'undo' }))).toBe(true)
})

it('makes one edit of a whole gesture, and none of one that is cancelled', () => {
  const previews = [draftOf(3, 70), draftOf(4, 80)].map(
    (draft) => ({ type: 'preview', draft, selection: [3] }) as const,
  )
  const dragged = after(opened, ...previews)
  expect(dragged.selection).toEqual([3])
  expect(after(dragged, { type: 'undo' })).toBe(dragged)
  const ended = after(dragged, { type: 'endGesture', outcome: 'commit' })
  expect(ended.past).toEqual([first])
  const cancelled = after(dragged, { type: 'endGesture', outcome: 'cancel' })
  expect(cancelled).toMatchObject({ draft: first, past: [], selection: [] })

  // a key that is held goes on with its own edit
  const held = after(
    opened,
    { type: 'commit', draft: draftOf(3, 61) },
    { type: 'commit', draft: draftOf(3, 62), continues: true },
  )
  expect(after(held, { type: 'undo' }).draft).toBe(first)
})

it('selects by clicks with and without keys', () => {
  const select = (index: number, mode: 'one' | 'range' | 'toggle') =>
    ({ type: 'select', index, mode }) as const
  const selected = (...actions: readonly EditorAction[]) =>
    after(createEditorState('', draftOf(6)), ...actions).selection
  expect(selected(select(4, 'range'), select(2, 'range'))).toEqual([2, 3, 4])
  expect(selected(select(1, 'one'), select(1, 'toggle'), select(3, 'range'))).toEqual([1, 2, 3])
  expect(selected(select(5, 'one'), select(2, 'toggle'), select(9, 'one'))).toEqual([2, 5])
  const shorter = { type: 'commit', draft: draftOf(4) } as const
  expect(selected(select(5, 'one'), shorter, select(2, 'range'))).toEqual([2, 3])
})
