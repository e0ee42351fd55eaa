import { useState } from 'react'
import type { DiscoveredDevice, PeripheralId } from '#core/devices/records.ts'
import { isPuck } from '#core/devices/roles.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useStateWithLatest } from '../../../kit/hooks/use-state-with-latest.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { useRidingPlatform } from '../../../parts/services/use-platform.tsx'

export interface Pairing {
  readonly scanning: boolean
  /** A scan was seen since `startScan`. */
  readonly hasScanned: boolean
  /** The devices found, and those being paired although a new scan no longer lists them. */
  readonly nearby: readonly DiscoveredDevice[]
  readonly pairingIds: ReadonlySet<PeripheralId>
  readonly pairErrors: ReadonlyMap<PeripheralId, string>
  startScan(): void
  stopScan(): void
  /** Pairs the device; for one puck of a Click, the others too. */
  pair(device: DiscoveredDevice): Promise<void>
  cancelPair(device: DiscoveredDevice): void
  dismissPairError(id: PeripheralId): void
}

type Attempts = ReadonlyMap<PeripheralId, DiscoveredDevice>

export function usePairing(): Pairing {
  const { devices } = useRidingPlatform()
  const { run, isPending, errorOf, dismiss } = useOperations()
  const scanning = useObservableValue(devices.scanning)
  const discovered = useObservableValue(devices.discovered)
  const [attempts, changeAttempts, latestAttempts] = useStateWithLatest<Attempts>(new Map())
  const [cancelled] = useState(() => new Set<PeripheralId>())
  const [hasScanned, setHasScanned] = useState(scanning)
  if (scanning && !hasScanned) setHasScanned(true)

  const nearby = withAttempts(discovered, attempts)
  const attemptEnded = (id: PeripheralId) =>
    changeAttempts((latest) => new Map([...latest].filter(([attempt]) => attempt !== id)))

  const pairOne = async (device: DiscoveredDevice): Promise<boolean> => {
    const { id } = device
    cancelled.delete(id)
    changeAttempts((latest) => new Map(latest).set(id, device))
    const result = await run(
      {
        key: pairKey(id),
        operation: 'pair',
        deviceId: id,
        stale: () => cancelled.has(id),
        failure: `Couldn’t pair ${nameOf(device)}`,
      },
      () => devices.pair(id),
    )
    if (result.ok || cancelled.has(id)) attemptEnded(id)
    return result.ok
  }

  return {
    scanning,
    hasScanned,
    nearby,
    pairingIds: new Set([...attempts.keys()].filter((id) => isPending(pairKey(id)))),
    pairErrors: new Map(
      nearby.flatMap(({ id }) => {
        const error = errorOf(pairKey(id))
        return error === undefined ? [] : [[id, error]]
      }),
    ),
    startScan() {
      setHasScanned(false)
      devices.startScan()
    },
    stopScan() {
      if (devices.scanning.get()) devices.stopScan()
    },
    async pair(device) {
      const paired = await pairOne(device)
      if (!paired || !isPuck(device)) return
      for (const puck of withAttempts(devices.discovered.get(), latestAttempts()).filter(isPuck)) {
        if (cancelled.has(device.id)) return
        if (!devices.paired.get().some(({ id }) => id === puck.id) && puck.id !== device.id)
          await pairOne(puck)
      }
    },
    cancelPair(device) {
      cancelled.add(device.id)
      void run(
        {
          key: `cancelPair:${device.id}`,
          operation: 'cancelPair',
          deviceId: device.id,
          failure: `Couldn’t cancel pairing ${nameOf(device)}`,
        },
        () => devices.cancelPair(device.id),
      )
    },
    dismissPairError(id) {
      dismiss(pairKey(id))
      attemptEnded(id)
    },
  }
}

const pairKey = (id: PeripheralId) => `pair:${id}`
const nameOf = ({ name }: DiscoveredDevice) => name ?? 'this device'

function withAttempts(
  discovered: readonly DiscoveredDevice[],
  attempts: Attempts,
): readonly DiscoveredDevice[] {
  const missing = [...attempts.values()].filter(({ id }) => !discovered.some((device) => device.id === id))
  return [...discovered, ...missing]
}
