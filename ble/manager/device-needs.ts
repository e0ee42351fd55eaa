import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import type { DeviceConnection } from '#core/devices/records.ts'
import type { AdapterWatch } from './adapter-watch.ts'
import type { CalibrationKeeper } from './calibration.ts'
import type { DeviceDemand } from './device-demand.ts'
import type { DeviceLinks } from './device-links.ts'
import type { DeviceLog } from './device-log.ts'
import type { DeviceRoster } from './device-roster.ts'
import { type DeviceRuntime, isBusy, isConnecting } from './device-runtime.ts'
import type { DeviceScan } from './device-scan.ts'
import type { Pairing } from './pairing.ts'
import type { SiblingHunt } from './sibling-hunt.ts'

interface DeviceNeedsOptions {
  readonly roster: DeviceRoster
  readonly links: DeviceLinks
  readonly adapter: AdapterWatch
  readonly scan: DeviceScan
  readonly hunt: SiblingHunt
  readonly scheduler: Scheduler
  readonly log: DeviceLog
  readonly demand: DeviceDemand
  readonly calibration: CalibrationKeeper
  readonly pairing: Pairing
}

/**
 * When the devices are wanted, and when they are let go of: their batteries last longer, and other apps can have
 * them. They are wanted during a ride and while the rider looks at them.
 */
interface DeviceNeeds {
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
  const { roster, links, adapter, scan, hunt, scheduler, log, demand, calibration, pairing } = options
  let isStarted = false
  let cancelRelease: Cancel | undefined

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
    if (demand.areWanted || !isStarted) return
    // the devices stay a while longer
    if (calibration.isRunning || pairing.isUnderWay) {
      releaseLater()
      return
    }
    demand.isReleased = true
    const busy = roster.all().filter(isBusy)
    if (busy.length > 0) log('letting go of idle devices')
    for (const runtime of busy) letGo(runtime, 'idle')
  }
  const bringBack = () => {
    keep()
    demand.isReleased = false
    if (!isStarted || demand.isAsleep || !adapter.isOn) return
    for (const runtime of roster.all()) {
      if (isBusy(runtime)) continue
      links.startAfresh(runtime)
      links.keepConnecting(runtime)
    }
    hunt.restart()
  }
  const connectAll = () => {
    if (demand.isAsleep) return
    for (const runtime of roster.all()) {
      const isWaiting = runtime.cancelRetry !== undefined
      if (runtime.state !== 'connected' && !isConnecting(runtime) && !isWaiting) links.keepConnecting(runtime)
    }
    hunt.restart()
  }

  return {
    start() {
      isStarted = true
      demand.isReleased = !demand.areWanted
    },
    setRiding(riding) {
      const wasRiding = demand.isRiding
      demand.isRiding = riding
      if (riding) bringBack()
      else if (wasRiding && !demand.isOpen) releaseLater()
    },
    setDevicesOpen(open) {
      if (open === demand.isOpen) return
      demand.isOpen = open
      log(open ? 'the Devices screen opened' : 'the Devices screen closed')
      if (open) bringBack()
      else if (!demand.isRiding) releaseLater()
    },
    noteActivity() {
      demand.isReleased = false
      if (!demand.areWanted) releaseLater()
    },
    keepForNow() {
      if (!demand.areWanted && !cancelRelease) releaseLater()
    },
    connectAll,
    sleep() {
      if (!isStarted || demand.isAsleep) return
      demand.isAsleep = true
      hunt.stop()
      if (scan.scanning.get()) scan.stop()
      const busy = roster.all().filter((runtime) => runtime.state === 'disconnected' || isBusy(runtime))
      if (busy.length > 0) log('the machine is going to sleep: letting go of the devices')
      for (const runtime of busy) letGo(runtime, 'disconnected')
    },
    wake() {
      if (!isStarted) return
      log('the machine woke', { sleepWasHeard: demand.isAsleep, riding: demand.isRiding })
      demand.isAsleep = false
      for (const runtime of roster.all()) links.startAfresh(runtime)
      if (!demand.areWanted) {
        keep()
        demand.isReleased = true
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
