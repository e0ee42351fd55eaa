import { Dialog } from '../../kit/dialog/Dialog.tsx'
import type { RideSectionProps } from './RideSection.tsx'
import { SettingsScreen } from './SettingsScreen.tsx'

/** The settings during a ride, whose changes the caller hands on to it. */
export function SettingsDialog({ onClose, ...ride }: RideSectionProps & { readonly onClose: () => void }) {
  return (
    <Dialog size="bike" title="Settings" onClose={onClose}>
      <SettingsScreen inDialog {...ride} />
    </Dialog>
  )
}
