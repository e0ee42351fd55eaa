import { Bell, BellOff } from 'lucide-react'
import { useId, useState } from 'react'
import { SwitchRow } from '../../kit/form/SwitchRow.tsx'
import { Group } from '../../kit/Group.tsx'
import { IconButton } from '../../kit/IconButton.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { Reveal } from '../../kit/Reveal.tsx'
import { AudioAlertRow } from '../../parts/cadence-alert/AudioAlertRow.tsx'
import { CadenceFloorField } from '../../parts/cadence-alert/CadenceFloorField.tsx'
import type { CadenceAlert } from '../../parts/cadence-alert/use-cadence-alert-setting.ts'
import styles from './CadencePopover.module.css'

/** The cadence alert, within reach of the saddle. */
export function CadencePopover({ alert }: { readonly alert: CadenceAlert }) {
  const id = useId()
  const [isOpen, setIsOpen] = useState(false)
  const isOn = alert.setting?.enabled ?? false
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
        {isOpen && (
          <>
            <SwitchRow
              label="Cadence alert"
              checked={isOn}
              pending={alert.pending}
              onChange={(on) => void alert.setEnabled(on)}
            />
            <Reveal open={isOn}>
              <CadenceFloorField alert={alert} inline />
              <AudioAlertRow alert={alert} />
            </Reveal>
            {alert.error && (
              <Notice tone="error" title="Couldn't save the setting">
                {alert.error}
              </Notice>
            )}
          </>
        )}
      </Group>
    </>
  )
}
