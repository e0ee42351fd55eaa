import { BluetoothOff } from 'lucide-react'
import type { AppInfo } from '#core/contract/bridge.ts'
import type { AdapterState } from '#core/devices/records.ts'
import { Disclosure } from '../../kit/Disclosure.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { Surface } from '../../kit/Surface.tsx'
import styles from './BluetoothBanner.module.css'
import { bluetoothTexts, type ScanButton } from './bluetooth-texts.ts'

interface BluetoothBannerProps {
  readonly state: AdapterState
  readonly info?: Pick<AppInfo, 'platform'>
  readonly scanButton?: ScanButton
}

/** Why no device can be reached and what to do about it; nothing while Bluetooth works. */
export function BluetoothBanner({ state, info, scanButton }: BluetoothBannerProps) {
  const text = bluetoothTexts(info, scanButton)[state]
  if (!text) return null
  return (
    <Surface role="status" padding="sm" className={styles.banner}>
      <BluetoothOff className={styles.icon} aria-hidden="true" />
      <Stack gap={1}>
        <p className={styles.message}>{text.message}</p>
        <Disclosure summary="How to fix this">
          <ol className={styles.steps}>
            {text.steps.map((step) => (
              <li key={step}>{step}</li>
            ))}
          </ol>
        </Disclosure>
      </Stack>
    </Surface>
  )
}
