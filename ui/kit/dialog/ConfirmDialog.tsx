import type { ReactNode } from 'react'
import { Button } from '../Button.tsx'
import { Notice } from '../Notice.tsx'
import { Dialog } from './Dialog.tsx'
import { DialogActions } from './DialogActions.tsx'

interface Choice {
  readonly label: ReactNode
  readonly onClick: () => void
}

interface ConfirmDialogProps {
  readonly trackAs: string
  readonly title: string
  readonly description?: ReactNode
  readonly primary: Choice
  /** Also what closing the dialog does. */
  readonly secondary: Choice
  readonly error?: string | undefined
  readonly busy?: boolean | undefined
  readonly dismissible?: boolean
  /** The primary choice takes the focus: the other one loses something. */
  readonly focusPrimary?: boolean
}

/** The page's one small question: go ahead, or back out. */
export function ConfirmDialog({
  trackAs,
  title,
  description,
  primary,
  secondary,
  error,
  busy = false,
  dismissible = true,
  focusPrimary = false,
}: ConfirmDialogProps) {
  return (
    <Dialog
      size="ask"
      trackAs={trackAs}
      title={title}
      description={description}
      closeButton={false}
      dismissible={dismissible && !busy}
      onClose={secondary.onClick}
    >
      {error && (
        <Notice tone="error" title="That didn’t work">
          {error}
        </Notice>
      )}
      <DialogActions>
        <Button size="dialog" disabled={busy} onClick={secondary.onClick}>
          {secondary.label}
        </Button>
        <Button
          size="dialog"
          variant="primary"
          autoFocus={focusPrimary}
          loading={busy}
          onClick={primary.onClick}
        >
          {primary.label}
        </Button>
      </DialogActions>
    </Dialog>
  )
}
