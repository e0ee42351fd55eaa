import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../../kit/dialog/DialogActions.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { Text } from '../../../kit/Text.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { deviceWord } from '../../../parts/sign-in/device-word.ts'

interface SiteSignInDialogProps {
  /** The site's. */
  readonly name: string
  readonly onContinue: () => void
  readonly onCancel: () => void
}

/** What will happen, before the site's own sign-in page opens. */
export function SiteSignInDialog({ name, onContinue, onCancel }: SiteSignInDialogProps) {
  const device = deviceWord(usePlatform().info)
  return (
    <Dialog
      title={`Sign in to ${name}`}
      trackAs="site-sign-in"
      trackData={{ site: name }}
      description={`${name}’s own sign-in page opens in a window of its own. Once you’re in, Ormelo lists your rides and downloads each one.`}
      closeButton={false}
      onClose={onCancel}
    >
      <Stack gap={3}>
        <Text size="small" tone="soft">
          Your sign-in stays on this {device}, encrypted, and nothing about it reaches Ormelo’s server. Forget
          it from the card at any time.
        </Text>
        <Text size="small" tone="soft">
          Use your email and password. Google and Apple sign-in don’t work inside other apps; if that’s how
          you sign in, set a {name} password first.
        </Text>
      </Stack>
      <DialogActions>
        <Button size="dialog" onClick={onCancel}>
          Cancel
        </Button>
        <Button
          variant="primary"
          size="dialog"
          data-track="open-site"
          data-dialog-focus=""
          onClick={onContinue}
        >
          Open {name}
        </Button>
      </DialogActions>
    </Dialog>
  )
}
