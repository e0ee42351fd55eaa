import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { CreateAccountForm } from './CreateAccountForm.tsx'

/** Makes an account, or signs in to the rider's own, without leaving the screen. */
export function KeepRidesDialog({ onClose }: { readonly onClose: () => void }) {
  return (
    <Dialog title="Keep your rides" trackAs="keep-your-rides" onClose={onClose}>
      <CreateAccountForm onLater={onClose} />
    </Dialog>
  )
}
