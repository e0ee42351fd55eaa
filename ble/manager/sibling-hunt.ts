import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import type { ControllerButton, ControllerSide } from '#core/devices/records.ts'
import { buttonsForSide } from '../gatt/controller-frames.ts'
import type { AdapterWatch } from './adapter-watch.ts'
import type { DeviceDemand } from './device-demand.ts'
import type { DeviceRoster } from './device-roster.ts'
import { isController, sideOf } from './device-runtime.ts'
import type { DeviceScan } from './device-scan.ts'

interface SiblingHuntOptions {
  readonly roster: DeviceRoster
  readonly scan: DeviceScan
  readonly scheduler: Scheduler
  readonly adapter: AdapterWatch
  readonly demand: DeviceDemand
}

/** A handlebar controller is two pucks: when one is paired, the other is looked for now and then. */
export interface SiblingHunt {
  readonly missingSide: ControllerSide | undefined
  restart(): void
  stop(): void
  /** A button of the missing puck came through the other one: it is awake right now. */
  buttonPressed(button: ControllerButton): void
}

const huntMs = 20_000

export function createSiblingHunt(options: SiblingHuntOptions): SiblingHunt {
  const { roster, scan, scheduler, adapter, demand } = options
  const canScan = () => adapter.isOn && !demand.isHeldOff
  let cancelHunt: Cancel | undefined
  const missingSide = (): ControllerSide | undefined => {
    const [puck, ...others] = roster.all().filter(isController)
    const side = puck && others.length === 0 ? sideOf(puck) : undefined
    return side && (side === 'right' ? 'left' : 'right')
  }
  const look = () => {
    if (canScan() && missingSide() && !scan.scanning.get()) scan.start()
  }
  const stop = () => {
    cancelHunt?.()
    cancelHunt = undefined
  }
  const restart = () => {
    stop()
    if (canScan() && missingSide()) cancelHunt = scheduler.every(huntMs, look)
  }
  return {
    get missingSide() {
      return missingSide()
    },
    restart,
    stop,
    buttonPressed(button) {
      const side = missingSide()
      if (!side || !canScan() || scan.scanning.get()) return
      if (!buttonsForSide(side).includes(button)) return
      scan.start()
      restart()
    },
  }
}
