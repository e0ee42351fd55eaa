import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import type { DeviceConnection } from '#core/devices/records.ts'
import type { AdapterWatch } from './adapter-watch.ts'
import type { DeviceLinks } from './device-links.ts'
import type { DeviceLog } from './device-log.ts'
import type { DeviceRoster } from './device-roster.ts'
import { type DeviceRuntime, isBusy, isConnecting } from './device-runtime.ts'
import type { DeviceScan } from './device-scan.ts'
import type { SiblingHunt } from './sibling-hunt.ts'

export interface DeviceNeedsOptions {
  readonly roster: DeviceRoster
  readonly links: DeviceLinks
  readonly adapter: AdapterWatch
  readonly scan: DeviceScan
  readonly hunt: SiblingHunt
  readonly scheduler: Scheduler
  readonly log: DeviceLog
  /** A calibration or a pairing runs: the devices stay a while longer. */
  readonly isInUse: () => boolean
}

/**
 * When the devices are wanted, and when they are let go of: their batteries last longer, and other apps can have
 * them. They are wanted during a ride and while the rider looks at them.
 */
export interface DeviceNeeds {
  readonly areWanted: boolean
  readonly isRiding: boolean
  /** Let go of, or asleep: nothing is tried again. */
  readonly isHeldOff: boolean
  readonly isAsleep: boolean
  start(): void
  setRiding(riding: boolean): void
  setDevicesOpen(open: boolean): void
  /** The rider does something with a device. */
  noteActivity(): void
  /** Devices that nobody wants are kept for a while only. */
  keepForNow(): void
  connectAll(): void
  sleep(): void
  wake(): void
  dispose(): void
}

const idleReleaseMs = 60_000

export function createDeviceNeeds(options: DeviceNeedsOptions): DeviceNeeds {
  const { roster, links, adapter, scan, hunt, scheduler, log, isInUse } = options
  let isStarted = false
  let isRiding = false
  let isOpen = false
  let isReleased = false
  let isAsleep = false
  let cancelRelease: Cancel | undefined

  const areWanted = () => isRiding || isOpen
  const letGo = (runtime: DeviceRuntime, state: DeviceConnection) => {
    links.startAfresh(runtime)
    void links.tearDown(runtime, { disconnect: true })
    roster.setState(runtime, state)
  }
  const keep = () => {
    cancelRelease?.()
    cancelRelease = undefined
  }
  const releaseLater = () => {
    keep()
    cancelRelease = scheduler.after(idleReleaseMs, release)
  }
  const release = () => {
    cancelRelease = undefined
    if (areWanted() || !isStarted) return
    if (isInUse()) {
      releaseLater()
      return
    }
    isReleased = true
    const busy = roster.all().filter(isBusy)
    if (busy.length > 0) log('letting go of idle devices')
    for (const runtime of busy) letGo(runtime, 'idle')
  }
  const bringBack = () => {
    keep()
    isReleased = false
    if (!isStarted || isAsleep || !adapter.isOn) return
    for (const runtime of roster.all()) {
      if (isBusy(runtime)) continue
      links.startAfresh(runtime)
      links.keepConnecting(runtime)
    }
    hunt.restart()
  }
  const connectAll = () => {
    if (isAsleep) return
    for (const runtime of roster.all()) {
      const isWaiting = runtime.cancelRetry !== undefined
      if (runtime.state !== 'connected' && !isConnecting(runtime) && !isWaiting) links.keepConnecting(runtime)
    }
    hunt.restart()
  }

  return {
    get areWanted() {
      return areWanted()
    },
    get isRiding() {
      return isRiding
    },
    get isHeldOff() {
      return isReleased || isAsleep
    },
    get isAsleep() {
      return isAsleep
    },
    start() {
      isStarted = true
      isReleased = !areWanted()
    },
    setRiding(riding) {
      const wasRiding = isRiding
      isRiding = riding
      if (riding) bringBack()
      else if (wasRiding && !isOpen) releaseLater()
    },
    setDevicesOpen(open) {
      if (open === isOpen) return
      isOpen = open
      log(open ? 'the Devices screen opened' : 'the Devices screen closed')
      if (open) bringBack()
      else if (!isRiding) releaseLater()
    },
    noteActivity() {
      isReleased = false
      if (!areWanted()) releaseLater()
    },
    keepForNow() {
      if (!areWanted() && !cancelRelease) releaseLater()
    },
    connectAll,
    sleep() {
      if (!isStarted || isAsleep) return
      isAsleep = true
      hunt.stop()
      if (scan.scanning.get()) scan.stop()
      const busy = roster.all().filter((runtime) => runtime.state === 'disconnected' || isBusy(runtime))
      if (busy.length > 0) log('the machine is going to sleep: letting go of the devices')
      for (const runtime of busy) letGo(runtime, 'disconnected')
    },
    wake() {
      if (!isStarted) return
      log('the machine woke', { sleepWasHeard: isAsleep, riding: isRiding })
      isAsleep = false
      for (const runtime of roster.all()) links.startAfresh(runtime)
      if (!areWanted()) {
        keep()
        isReleased = true
        for (const runtime of roster.all()) letGo(runtime, 'idle')
        return
      }
      for (const runtime of roster.all()) {
        if (runtime.state === 'connected') letGo(runtime, 'disconnected')
      }
      if (adapter.isOn) connectAll()
    },
    dispose: keep,
  }
}
