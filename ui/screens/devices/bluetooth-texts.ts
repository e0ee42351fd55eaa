import type { ClientPlatform } from '#core/contract/records/activity-records.ts'
import type { AdapterState } from '#core/devices/records.ts'

interface BluetoothText {
  readonly message: string
  readonly steps: readonly string[]
}

/** Nothing for the states in which the rider has nothing to mend. */
type BluetoothTexts = Readonly<Partial<Record<AdapterState, BluetoothText>>>

type PlatformFamily = 'mac' | 'ios' | 'android'

const off = 'Bluetooth is off. Turn it on to find your devices.'
const comeBack = 'Come back here. Devices appear once Bluetooth is on.'
const missingOnPhone: BluetoothText = {
  message: "Bluetooth isn't available. If this keeps happening, close Ormelo and open it again.",
  steps: ['Close Ormelo and open it again.', "If it still doesn't work, restart your device."],
}

const textsByFamily: Readonly<Record<PlatformFamily, BluetoothTexts>> = {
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
        'Switch the toggle on for Ormelo. You may be asked to quit and reopen it.',
        'Come back here and press Scan.',
      ],
    },
    unavailable: {
      message:
        "Bluetooth isn't available. If this keeps happening, quit and reopen Ormelo, or check that this Mac has Bluetooth.",
      steps: [
        'Quit Ormelo and open it again.',
        'Open System Settings → Bluetooth and check that this Mac has Bluetooth and that it can be switched on.',
        'If it still does not work, restart the Mac.',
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
}

export function bluetoothTexts(info?: { readonly platform: ClientPlatform }): BluetoothTexts {
  return textsByFamily[info ? platformFamily(info) : 'mac']
}

export function platformFamily({ platform }: { readonly platform: ClientPlatform }): PlatformFamily {
  return platform === 'ios' || platform === 'android' ? platform : 'mac'
}

/** While it is still `unknown`, a scan waits for it. */
export function isUsableAdapter(state: AdapterState): boolean {
  return state === 'poweredOn' || state === 'unknown'
}
