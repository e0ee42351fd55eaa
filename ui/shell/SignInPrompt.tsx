import { appSettings } from '#core/contract/settings/app-settings.ts'
import { useMountEffect } from '../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../parts/services/use-platform.tsx'
import { SignInAgainDialog } from '../parts/sign-in/SignInAgainDialog.tsx'
import { useOpenWhileLapsed, useSignInAgain } from '../parts/sign-in/use-sign-in-again.ts'

/** The page's frame is drawn anew after every ride, but its start is over. */
let pageHasStarted = false

/** Asks a rider whose session has lapsed to sign in again: once after the page starts, until told never to. */
export function SignInPrompt() {
  const { storage } = usePlatform()
  const again = useSignInAgain()
  const [open, setOpen] = useOpenWhileLapsed(again !== undefined)
  const lapsedAtStart = again !== undefined && !pageHasStarted
  useMountEffect(() => {
    pageHasStarted = true
    if (!lapsedAtStart) return
    storage.getSetting(appSettings.noSignInPrompt).then(
      (never) => setOpen(!never),
      (error) => console.error('[ormelo:ui] reading whether to ask for a sign-in failed', error),
    )
  })
  if (!open || !again) return null
  return (
    <SignInAgainDialog
      {...again}
      onCancel={() => setOpen(false)}
      onNever={() => {
        setOpen(false)
        storage.cell(appSettings.noSignInPrompt).remember(true)
      }}
    />
  )
}
