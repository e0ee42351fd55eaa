import { medianOfValues } from '#core/base/statistics.ts'
import { type ErgLagLog, ergLagLimits } from '#core/contract/settings/app-settings.ts'
import type { ErgLead } from './look-ahead.ts'

export const noLags: ErgLagLog = { up: [], down: [] }
const minJumpWatts = 20
const lagsForLead = 3
const defaultLeadSeconds = 1
const maxLeadSeconds = 3

export function suggestErgLead(log: ErgLagLog): ErgLead {
  return { up: leadOf(log.up), down: leadOf(log.down) }
}

export interface LagMeter {
  readonly log: () => ErgLagLog
  /** The trainer was sent a new power, not eased in. */
  jumped(jump: { readonly at: number; readonly fromWatts: number; readonly toWatts: number }): void
  /** Something else changed: what the power does now says nothing about the jump. */
  disturbed(): void
  frame(frame: { readonly at: number; readonly powerWatts?: number | undefined }): void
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
    frame({ at: heardAt, powerWatts }) {
      const before = last
      last = powerWatts === undefined ? undefined : { at: heardAt, watts: powerWatts }
      if (!jump) return
      if (!before || !last || heardAt - jump.at > ergLagLimits.ms) {
        jump = undefined
        return
      }
      const { at, halfway, isUp } = jump
      if (last.watts < halfway === isUp) return
      const share = (halfway - before.watts) / (last.watts - before.watts)
      const lag = Math.max(0, Math.round(before.at + share * (last.at - before.at) - at))
      const way = isUp ? 'up' : 'down'
      log = { ...log, [way]: [...log[way], lag].slice(-ergLagLimits.count) }
      jump = undefined
    },
  }
}

function leadOf(lags: readonly number[]): number {
  if (lags.length < lagsForLead) return defaultLeadSeconds
  return Math.min(maxLeadSeconds, Math.round(medianOfValues(lags) / 500) / 2)
}
