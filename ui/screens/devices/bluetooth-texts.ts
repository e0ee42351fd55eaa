import type { ClientPlatform } from '#core/contract/records/activity-records.ts'
import type { AdapterState } from '#core/devices/records.ts'

interface BluetoothText {
  readonly message: string
  readonly steps: readonly string[]
}

/** Nothing for the states in which the rider has nothing to mend. */
type BluetoothTexts = Readonly<Partial<Record<AdapterState, BluetoothText>>>

type PlatformFamily = 'mac' | 'windows' | 'linux' | 'ios' | 'android'

/** The button that leads on to the devices, as it reads where the texts stand. */
export type ScanButton = 'Add' | 'Scan again' | 'Devices'

const off = 'Bluetooth is off. Turn it on to find your devices.'
const comeBack = 'Come back here. Devices appear once Bluetooth is on.'
const missingOnPhone: BluetoothText = {
  message: 'Bluetooth isn’t available. If this keeps happening, close Ormelo and open it again.',
  steps: ['Close Ormelo and open it again.', 'If it still doesn’t work, restart your device.'],
}

const textsByFamily = (scanButton: ScanButton): Readonly<Record<PlatformFamily, BluetoothTexts>> => ({
  mac: {
    poweredOff: {
      message: off,
      steps: [
        'Open Control Center from the menu bar and switch Bluetooth on, or open System Settings → Bluetooth.',
        comeBack,
      ],
    },
    unauthorized: {
      message:
        'Bluetooth access is blocked. Allow it for Ormelo in System Settings → Privacy & Security → Bluetooth.',
      steps: [
        'Open System Settings → Privacy & Security → Bluetooth.',
        'Switch the toggle on for Ormelo, or for the terminal that you started it from. You may be asked to quit and reopen it.',
        `Come back here and press ${scanButton}.`,
      ],
    },
    unavailable: {
      message:
        'Bluetooth isn’t available. If this keeps happening, quit and reopen Ormelo, or check that this Mac has Bluetooth.',
      steps: [
        'Quit Ormelo and open it again.',
        'Open System Settings → Bluetooth and check that this Mac has Bluetooth and that it can be switched on.',
        'If it still does not work, restart the Mac.',
      ],
    },
  },
  windows: {
    poweredOff: {
      message: off,
      steps: ['Open Settings → Bluetooth & devices and switch Bluetooth on.', comeBack],
    },
    unauthorized: {
      message: 'Bluetooth access is blocked. Allow it in Settings → Privacy & security → Radios.',
      steps: [
        'Open Settings → Privacy & security → Radios.',
        'Let apps control the radios of this PC.',
        `Come back here and press ${scanButton}.`,
      ],
    },
    unavailable: {
      message:
        'Bluetooth isn’t available. If this keeps happening, quit and reopen Ormelo, or check that this PC has Bluetooth.',
      steps: [
        'Quit Ormelo and open it again.',
        'Open Settings → Bluetooth & devices and check that this PC has Bluetooth and that it can be switched on.',
        'If it still does not work, restart the PC.',
      ],
    },
  },
  linux: {
    poweredOff: { message: off, steps: ['Switch Bluetooth on in your desktop’s settings.', comeBack] },
    unauthorized: {
      message:
        'Bluetooth access is blocked. Start the Bluetooth service of this computer, then open Ormelo again.',
      steps: [
        'Quit Ormelo.',
        'Start the Bluetooth service: sudo systemctl enable --now bluetooth',
        'Open Ormelo again, go to Devices and press Add.',
      ],
    },
    unavailable: {
      message:
        'Bluetooth isn’t available. If this keeps happening, quit and reopen Ormelo, or check that this computer has Bluetooth.',
      steps: [
        'Quit Ormelo and open it again.',
        'Open your desktop’s Bluetooth settings and check that this computer has Bluetooth and that it can be switched on.',
        'If it still does not work, restart the computer.',
      ],
    },
  },
  ios: {
    poweredOff: {
      message: off,
      steps: ['Open Control Center and turn Bluetooth on, or open Settings → Bluetooth.', comeBack],
    },
    unauthorized: {
      message: 'Bluetooth access is blocked. Allow it for Ormelo in Settings → Apps → Ormelo.',
      steps: [
        'Open Settings → Apps → Ormelo.',
        'Turn on Bluetooth for Ormelo.',
        'Come back to Ormelo and tap Add.',
      ],
    },
    unavailable: missingOnPhone,
  },
  android: {
    poweredOff: {
      message: off,
      steps: [
        'Swipe down from the top of the screen and turn Bluetooth on, or turn it on in Settings.',
        comeBack,
      ],
    },
    unauthorized: {
      message:
        'Bluetooth access is blocked. Allow Nearby devices for Ormelo in Settings → Apps → Ormelo → Permissions.',
      steps: [
        'Open Settings → Apps → Ormelo → Permissions.',
        'Allow Nearby devices.',
        'Come back to Ormelo and tap Add.',
      ],
    },
    unavailable: missingOnPhone,
  },
})

const families: Readonly<Record<ClientPlatform, PlatformFamily>> = {
  macos: 'mac',
  windows: 'windows',
  web: 'linux',
  ios: 'ios',
  android: 'android',
}

export function bluetoothTexts(
  info?: { readonly platform: ClientPlatform },
  scanButton: ScanButton = 'Add',
): BluetoothTexts {
  return textsByFamily(scanButton)[info ? families[info.platform] : 'mac']
}

/** While it is still `unknown`, a scan waits for it. */
export function isUsableAdapter(state: AdapterState): boolean {
  return state === 'poweredOn' || state === 'unknown'
}
