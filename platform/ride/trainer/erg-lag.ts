import { medianOfValues } from '#core/base/statistics.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import type { LiveFrame } from '#core/devices/records.ts'
import type { ErgLead } from './look-ahead.ts'

/** How many milliseconds a trainer took to follow its last jumps, oldest first. */
export interface ErgLagLog {
  readonly up: readonly number[]
  readonly down: readonly number[]
}

export const ergLagKey = 'ride.ergLag'
const keptLags = 15
const maxLagMs = 8000
const minJumpWatts = 20
const lagsForLead = 3
const defaultLeadSeconds = 1
const maxLeadSeconds = 3

export function suggestErgLead(log: ErgLagLog): ErgLead {
  return { up: leadOf(log.up), down: leadOf(log.down) }
}

/** The lags of one trainer in the stored setting, which names each trainer by its device id. */
export function readErgLags(setting: unknown, deviceId: string | undefined): ErgLagLog {
  const entry = recordOf(deviceId === undefined ? undefined : recordOf(setting)?.[deviceId])
  return isLags(entry?.up) && isLags(entry.down) ? { up: entry.up, down: entry.down } : { up: [], down: [] }
}

export interface LagMeter {
  readonly log: () => ErgLagLog
  /** The trainer was sent a new power, not eased in. */
  jumped(jump: { readonly at: number; readonly fromWatts: number; readonly toWatts: number }): void
  /** Something else changed: what the power does now says nothing about the jump. */
  disturbed(): void
  frame(frame: LiveFrame): void
}

/** Measures from the sending of a jump to the moment at which the power has covered half of it. */
export function createLagMeter(known: ErgLagLog): LagMeter {
  let log = known
  let jump: { readonly at: number; readonly halfway: number; readonly isUp: boolean } | undefined
  let last: { readonly at: number; readonly watts: number } | undefined

  return {
    log: () => log,
    jumped({ at, fromWatts, toWatts }) {
      const isUp = toWatts > fromWatts
      const halfway = (fromWatts + toWatts) / 2
      const isClear = last !== undefined && last.watts < halfway === isUp
      jump = isClear && Math.abs(toWatts - fromWatts) >= minJumpWatts ? { at, halfway, isUp } : undefined
    },
    disturbed() {
      jump = undefined
    },
    frame({ timestamp, powerWatts }) {
      const before = last
      last = powerWatts === undefined ? undefined : { at: timestamp, watts: powerWatts }
      if (!jump) return
      if (!before || !last || timestamp - jump.at > maxLagMs) {
        jump = undefined
        return
      }
      const { at, halfway, isUp } = jump
      if (last.watts < halfway === isUp) return
      const share = (halfway - before.watts) / (last.watts - before.watts)
      const lag = Math.max(0, Math.round(before.at + share * (last.at - before.at) - at))
      const way = isUp ? 'up' : 'down'
      log = { ...log, [way]: [...log[way], lag].slice(-keptLags) }
      jump = undefined
    },
  }
}

function leadOf(lags: readonly number[]): number {
  if (lags.length < lagsForLead) return defaultLeadSeconds
  return Math.min(maxLeadSeconds, Math.round(medianOfValues(lags) / 500) / 2)
}

function isLags(value: unknown): value is readonly number[] {
  return (
    Array.isArray(value) &&
    value.length <= keptLags &&
    value.every((lag) => typeof lag === 'number' && lag >= 0 && lag <= maxLagMs)
  )
}
