import type { LiveFrame } from '#core/devices/records.ts'
import { rideRules } from '../ride-rules.ts'

/** For how many seconds in a row the rider has not pedalled, or nothing was heard. */
interface Stillness {
  readonly still: number
  readonly silent: number
}

export const moving: Stillness = { still: 0, silent: 0 }

/** Power counts too, so that a cadence sensor stuck at 0 stops no ride. */
export function isPedalling(frame: LiveFrame | undefined): boolean {
  return signsOfLegs(frame).some((value) => value > 0)
}

export function nextStillness({ still, silent }: Stillness, frame: LiveFrame | undefined): Stillness {
  const signs = signsOfLegs(frame)
  if (signs.some((value) => value > 0)) return moving
  return signs.length > 0 ? { still: still + 1, silent: 0 } : { still: 0, silent: silent + 1 }
}

/** A wheel turns on without legs: its speed tells of them only while nothing else does, as with a power meter away. */
function signsOfLegs({ cadenceRpm, powerWatts, speedKph }: Partial<LiveFrame> = {}): readonly number[] {
  const isKnown = (value: number | undefined) => value !== undefined
  const signs = [cadenceRpm, powerWatts].filter(isKnown)
  return signs.length > 0 ? signs : [speedKph].filter(isKnown)
}

export function hasStopped({ still }: Stillness): boolean {
  return still >= rideRules.stillBeforePause
}

export function isLost({ silent }: Stillness): boolean {
  return silent >= rideRules.silentBeforePause
}
