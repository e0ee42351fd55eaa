import { type RefObject, useRef, useState } from 'react'
import { devicesByRole } from '#core/devices/device-roles.ts'
import type { PairedDevice } from '#core/devices/records.ts'
import { usePairedDevices } from '../../../parts/services/use-devices.ts'

export interface RideStarter {
  readonly hasStrap: boolean
  /** The field for the maximum heart rate stays once it was used, so that nothing moves under a click. */
  readonly asksMaxHeartRate: boolean
  saveMaxHeartRate(bpm: number): Promise<void>
  /** Holds the field for the maximum heart rate. */
  readonly maxHeartRateRef: RefObject<HTMLDivElement | null>
  /** Shows the list in which a strap can be paired. */
  readonly isPairing: boolean
  /** Starts the ride, or leads to what it still needs. */
  ride(): void
  connectStrap(): void
  pairingEnded(paired: readonly PairedDevice[]): void
}

/** A heart rate test starts only with a strap and a maximum heart rate; every other ride at once. */
export function useRideStarter({
  isHeartTest,
  hasMaxHeartRate,
  saveMaxHeartRate,
  start,
}: {
  readonly isHeartTest: boolean
  readonly hasMaxHeartRate: boolean
  readonly saveMaxHeartRate: (bpm: number) => Promise<unknown>
  readonly start: () => void
}): RideStarter {
  const hasStrap = holdsHeartRate(usePairedDevices())
  const maxHeartRateRef = useRef<HTMLDivElement>(null)
  const [pairing, setPairing] = useState<'no' | 'alone' | 'toRide'>('no')
  const [saved, setSaved] = useState(false)
  const saving = useRef<Promise<unknown>>(undefined)
  return {
    hasStrap,
    asksMaxHeartRate: !hasMaxHeartRate || saved,
    async saveMaxHeartRate(bpm) {
      setSaved(true)
      saving.current = saveMaxHeartRate(bpm)
      try {
        await saving.current
      } finally {
        saving.current = undefined
      }
    },
    maxHeartRateRef,
    isPairing: pairing !== 'no',
    ride() {
      if (!isHeartTest) start()
      else if (!hasStrap) setPairing('toRide')
      // leaving the field for the button has begun to save it; a failure shows at the field
      else if (saving.current) saving.current.then(start, () => {})
      else if (!hasMaxHeartRate) maxHeartRateRef.current?.querySelector('input')?.focus()
      else start()
    },
    connectStrap: () => setPairing('alone'),
    pairingEnded(paired) {
      setPairing('no')
      if (pairing === 'toRide' && hasMaxHeartRate && holdsHeartRate(paired)) start()
    },
  }
}

function holdsHeartRate(devices: readonly PairedDevice[]): boolean {
  return devicesByRole(devices).has('hrSource')
}
