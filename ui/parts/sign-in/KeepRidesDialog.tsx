import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { usePlatform } from '../services/use-platform.tsx'
import { ConnectionNeededNotice } from './ConnectionNeededNotice.tsx'
import { CreateAccountForm } from './CreateAccountForm.tsx'

/** Makes an account, or signs in to the rider's own, without leaving the screen. */
export function KeepRidesDialog({ onClose }: { readonly onClose: () => void }) {
  const { info } = usePlatform()
  return (
    <Dialog title="Keep your rides" trackAs="keep-your-rides" onClose={onClose}>
      {info.hasServer ? <CreateAccountForm onLater={onClose} /> : <ConnectionNeededNotice />}
    </Dialog>
  )
}
