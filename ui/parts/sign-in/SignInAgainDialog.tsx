import type { FormEvent } from 'react'
import { Button } from '../../kit/Button.tsx'
import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../kit/dialog/DialogActions.tsx'
import { FormAlert } from '../../kit/form/FormAlert.tsx'
import { TextField } from '../../kit/form/TextField.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { ConnectionNeededNotice } from './ConnectionNeededNotice.tsx'
import { type SentSignIn, SignInCodeForm } from './SignInCodeForm.tsx'
import { offlineWords } from './sign-in-failure.ts'

export interface SignInAgainDialogProps {
  readonly email: string
  readonly host: string
  readonly sent?: SentSignIn | undefined
  readonly busy?: boolean
  readonly error?: string | undefined
  readonly onSend: () => void
  readonly onConfirm: (code: string) => Promise<void>
  readonly onResend: () => Promise<void>
  readonly onCancel: () => void
  readonly cancelLabel?: string
  readonly onNever?: () => void
}

export function SignInAgainDialog({
  email,
  host,
  sent,
  busy = false,
  error,
  onSend,
  onConfirm,
  onResend,
  onCancel,
  cancelLabel = 'Not now',
  onNever,
}: SignInAgainDialogProps) {
  const ways = (
    <>
      {onNever && (
        <Button variant="ghost" disabled={busy} onClick={onNever}>
          Don’t ask again
        </Button>
      )}
      <Button variant="ghost" disabled={busy} onClick={onCancel}>
        {cancelLabel}
      </Button>
    </>
  )
  const send = (event: FormEvent) => {
    event.preventDefault()
    if (!busy) onSend()
  }
  return (
    <Dialog
      title="Sign in again"
      trackAs="sign-in-again"
      description={`Your rides are saved on this ${host}. Sign in to sync them to your account.`}
      closeButton={false}
      dismissible={!busy}
      onClose={onCancel}
    >
      {sent ? (
        <SignInCodeForm
          sent={sent}
          host={host}
          submitLabel="Sign in"
          onConfirm={onConfirm}
          onResend={onResend}
          extraAction={ways}
        />
      ) : (
        <form noValidate onSubmit={send}>
          <Stack gap={4}>
            {error === offlineWords && <ConnectionNeededNotice />}
            <TextField
              label="Email"
              type="email"
              name="email"
              autoComplete="username"
              disabled
              value={email}
              onChange={() => {}}
            />
            {error && error !== offlineWords && <FormAlert>{error}</FormAlert>}
          </Stack>
          <DialogActions>
            {ways}
            <Button type="submit" variant="primary" size="dialog" loading={busy} data-dialog-focus="">
              {busy ? 'Sending…' : 'Email me a link'}
            </Button>
          </DialogActions>
        </form>
      )}
    </Dialog>
  )
}
