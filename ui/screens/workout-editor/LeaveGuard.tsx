import { AskBeforeLeaving } from '../../parts/way/AskBeforeLeaving.tsx'
import { useAskBeforeClosing } from '../../parts/way/use-ask-before-closing.ts'
import { type EditorState, hasUnsavedChanges } from './editor-state.ts'

/** Asks before unsaved steps are lost: inside the page by a dialog, else the window asks by itself. */
export function LeaveGuard(props: { readonly isUnsaved: boolean; readonly latest: () => EditorState }) {
  const { isUnsaved, latest } = props
  useAskBeforeClosing(isUnsaved)
  return (
    <AskBeforeLeaving
      hasUnsaved={() => hasUnsavedChanges(latest())}
      title="Leave without saving?"
      description="Your changes to this workout will be lost."
      stay="Keep editing"
      leave="Discard"
    />
  )
}
