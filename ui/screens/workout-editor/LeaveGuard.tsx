import { useEffect, useState } from 'react'
import { ConfirmDialog } from '../../kit/dialog/ConfirmDialog.tsx'
import { useWay } from '../../parts/way/way.ts'
import { type EditorState, hasUnsavedChanges } from './editor-state.ts'

/** Asks before unsaved steps are lost: inside the page by a dialog, else the window asks by itself. */
export function LeaveGuard(props: { readonly isUnsaved: boolean; readonly latest: () => EditorState }) {
  const { isUnsaved, latest } = props
  const { askBeforeLeaving } = useWay()
  const [leaving, setLeaving] = useState<{ readonly go: () => void }>()

  useEffect(
    // what was saved a moment ago is not drawn yet, and nobody is asked about it
    () => askBeforeLeaving((go) => (hasUnsavedChanges(latest()) ? setLeaving({ go }) : go())),
    [askBeforeLeaving, latest],
  )
  useEffect(() => {
    if (!isUnsaved) return
    const ask = (event: BeforeUnloadEvent) => event.preventDefault()
    window.addEventListener('beforeunload', ask)
    return () => window.removeEventListener('beforeunload', ask)
  }, [isUnsaved])

  return (
    leaving && (
      <ConfirmDialog
        title="Leave without saving?"
        trackAs="Leave without saving?"
        description="Your changes to this workout go with you."
        primary={{ label: 'Keep editing', onClick: () => setLeaving(undefined) }}
        secondary={{ label: 'Discard', onClick: leaving.go }}
        dismissible={false}
        focusPrimary
      />
    )
  )
}
