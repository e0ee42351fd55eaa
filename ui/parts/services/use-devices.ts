import { useEffect } from 'react'
import { observable } from '#core/base/observable-value.ts'
import type { PairedDevice } from '#core/devices/records.ts'
import type { DevicesClient } from '#platform/devices/devices-client.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform, useRidingPlatform } from './use-platform.tsx'

const noDevices = observable<readonly PairedDevice[]>([])

export function usePairedDevices(): readonly PairedDevice[] {
  return useObservableValue(usePlatform().devices?.paired ?? noDevices)
}

const users = new WeakMap<DevicesClient, number>()

/** Keeps the paired devices connected while the calling screen shows. */
export function useDevicesOpen(): void {
  const { devices } = useRidingPlatform()
  useEffect(() => {
    // only the last to leave closes them: the next step of a flow may already need them
    const enter = (users.get(devices) ?? 0) + 1
    users.set(devices, enter)
    if (enter === 1) devices.setDevicesOpen(true)
    return () => {
      const left = (users.get(devices) ?? 1) - 1
      users.set(devices, left)
      if (left === 0) devices.setDevicesOpen(false)
    }
  }, [devices])
}
