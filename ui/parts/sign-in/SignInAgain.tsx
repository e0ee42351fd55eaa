import { type ReactNode, useState } from 'react'
import { SignInAgainDialog } from './SignInAgainDialog.tsx'
import { useSignInAgain } from './use-sign-in-again.ts'

/** What opens the dialog, drawn only while the session has lapsed. */
export function SignInAgain({ trigger }: { readonly trigger: (open: () => void) => ReactNode }) {
  const again = useSignInAgain()
  const [open, setOpen] = useState(false)
  if (!again) return null
  return (
    <>
      {trigger(() => {
        again.clearError()
        setOpen(true)
      })}
      {open && (
        <SignInAgainDialog
          {...again}
          onSend={again.send}
          onResend={again.resend}
          onConfirm={async (code) => {
            await again.submit(code)
            setOpen(false)
          }}
          onCancel={() => setOpen(false)}
        />
      )}
    </>
  )
}
