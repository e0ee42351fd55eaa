import { selectedIndices, type WorkoutDraft } from '#core/workouts/editing/workout-draft.ts'

/** All that the rider is changing. Drafts are shared, never copied: the same draft is the same value. */
export interface EditorState {
  /** As typed. */
  readonly name: string
  readonly draft: WorkoutDraft
  readonly selection: readonly number[]
  /** The fixed end of a range of steps. */
  readonly anchor?: number
  /** Oldest first. */
  readonly past: readonly WorkoutDraft[]
  /** What to redo next first. */
  readonly future: readonly WorkoutDraft[]
  /** The draft from before the gesture that is under way. */
  readonly gestureBase?: WorkoutDraft
  readonly savedDraft: WorkoutDraft
  readonly savedName: string
}

export type SelectMode = 'one' | 'range' | 'toggle'

export type EditorAction =
  | { readonly type: 'select'; readonly index: number; readonly mode: SelectMode }
  | { readonly type: 'selectMany'; readonly indices: readonly number[] }
  | { readonly type: 'selectAll' }
  | { readonly type: 'clearSelection' }
  | {
      readonly type: 'commit'
      readonly draft: WorkoutDraft
      readonly selection?: readonly number[]
      /** It goes on with the edit before it: undo takes both back at once. */
      readonly continues?: boolean
    }
  | { readonly type: 'preview'; readonly draft: WorkoutDraft; readonly selection?: readonly number[] }
  | { readonly type: 'endGesture'; readonly outcome: 'commit' | 'cancel' }
  | { readonly type: 'undo' }
  | { readonly type: 'redo' }
  | { readonly type: 'rename'; readonly name: string }
  | { readonly type: 'saved'; readonly draft: WorkoutDraft; readonly name: string }

const longestHistory = 200

export function createEditorState(name: string, draft: WorkoutDraft): EditorState {
  return { name, savedName: name, draft, savedDraft: draft, selection: [], past: [], future: [] }
}

export function hasUnsavedChanges({ name, savedName, draft, savedDraft }: EditorState): boolean {
  return name.trim() !== savedName.trim() || draft !== savedDraft
}

export function canUndo({ past, gestureBase }: EditorState): boolean {
  return past.length > 0 && !gestureBase
}

export function canRedo({ future, gestureBase }: EditorState): boolean {
  return future.length > 0 && !gestureBase
}

export function editorReducer(state: EditorState, action: EditorAction): EditorState {
  const { draft, selection, past, future, gestureBase } = state
  switch (action.type) {
    case 'select':
      return selectStep(state, action.index, action.mode)
    case 'selectMany':
      return withSelection(state, selectedIndices(draft, action.indices))
    case 'selectAll':
      return withSelection(state, [...draft.steps.keys()])
    case 'clearSelection':
      return withSelection(state, [])

    case 'commit': {
      if (action.draft === draft && !action.selection) return state
      const base = gestureBase ?? draft
      const next = endedGesture(state, action.draft, action.selection ?? selection)
      if (action.draft === base) return next
      return action.continues ? { ...next, future: [] } : withHistory(next, base)
    }
    case 'preview':
      return {
        ...state,
        draft: action.draft,
        selection: validSelection(action.draft, action.selection ?? selection),
        gestureBase: gestureBase ?? draft,
      }
    case 'endGesture': {
      if (!gestureBase) return state
      if (action.outcome === 'cancel' || draft === gestureBase) {
        return endedGesture(state, gestureBase, selection)
      }
      return withHistory(endedGesture(state, draft, selection), gestureBase)
    }

    case 'undo': {
      const before = past.at(-1)
      if (!before || gestureBase) return state
      const undone = { ...state, past: past.slice(0, -1), future: [draft, ...future] }
      return endedGesture(undone, before, selection)
    }
    case 'redo': {
      const [after, ...later] = future
      if (!after || gestureBase) return state
      return endedGesture({ ...state, past: [...past, draft], future: later }, after, selection)
    }

    case 'rename':
      return action.name === state.name ? state : { ...state, name: action.name }
    case 'saved':
      return {
        ...state,
        draft: action.draft,
        savedDraft: action.draft,
        name: action.name,
        savedName: action.name,
      }
  }
}

/** A click on a step. */
function selectStep(state: EditorState, index: number, mode: SelectMode): EditorState {
  const { draft, selection, anchor = index } = state
  if (index < 0 || index >= draft.steps.length) return state
  switch (mode) {
    case 'one':
      return { ...state, selection: [index], anchor: index }
    case 'range': {
      const first = Math.min(anchor, index)
      const length = Math.abs(anchor - index) + 1
      const range = Array.from({ length }, (_, place) => first + place)
      // the anchor may have been deleted since
      return { ...state, selection: validSelection(draft, range), anchor }
    }
    case 'toggle': {
      const rest = selection.filter((selected) => selected !== index)
      const toggled = rest.length < selection.length ? rest : [...rest, index].sort((a, b) => a - b)
      return { ...state, selection: toggled, anchor }
    }
  }
}

function withSelection(state: EditorState, selection: readonly number[]): EditorState {
  const { selection: before } = state
  const isSame = selection.length === before.length && selection.every((index, at) => index === before[at])
  return isSame ? state : { ...state, selection }
}

function endedGesture(
  { gestureBase: _ended, ...state }: EditorState,
  draft: WorkoutDraft,
  selection: readonly number[],
): EditorState {
  return { ...state, draft, selection: validSelection(draft, selection) }
}

function withHistory(state: EditorState, base: WorkoutDraft): EditorState {
  return { ...state, past: [...state.past.slice(1 - longestHistory), base], future: [] }
}

function validSelection({ steps }: WorkoutDraft, selection: readonly number[]): readonly number[] {
  return selection.every((index) => index < steps.length)
    ? selection
    : selection.filter((index) => index < steps.length)
}
