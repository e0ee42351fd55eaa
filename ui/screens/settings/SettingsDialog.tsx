import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { SettingsScreen } from './SettingsScreen.tsx'

/** The settings that matter during a ride. */
export function SettingsDialog({ onClose }: { readonly onClose: () => void }) {
  return (
    <Dialog size="bike" title="Settings" trackAs="Settings" onClose={onClose}>
      <SettingsScreen inDialog />
    </Dialog>
  )
}
