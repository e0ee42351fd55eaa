import { Bell, BellOff } from 'lucide-react'
import { useId, useState } from 'react'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import { Group } from '../../kit/Group.tsx'
import { IconButton } from '../../kit/IconButton.tsx'
import { CadenceAlertControls } from '../../parts/cadence-alert/CadenceAlertControls.tsx'
import { useSetting } from '../../parts/settings/use-setting.ts'
import styles from './CadencePopover.module.css'

/** The cadence alert, within reach of the saddle. */
export function CadencePopover() {
  const id = useId()
  const [isOpen, setIsOpen] = useState(false)
  const { value: isOn } = useSetting(appSettings.cadenceAlert)
  return (
    <>
      <IconButton
        size="lg"
        variant="ghost"
        label="Cadence alert"
        title="Cadence alert"
        aria-expanded={isOpen}
        popoverTarget={id}
      >
        {isOn ? <Bell aria-hidden="true" /> : <BellOff aria-hidden="true" />}
      </IconButton>
      <Group
        id={id}
        aria-label="Cadence alert"
        popover="auto"
        className={styles.popover}
        onToggle={(event) => setIsOpen(event.newState === 'open')}
      >
        {isOpen && <CadenceAlertControls />}
      </Group>
    </>
  )
}
