import * as z from 'zod/mini'
import { isNumber } from '../../base/unknown-values.ts'
import { rideLimits } from './limits.ts'

export const readings = [
  'powerWatts',
  'cadenceRpm',
  'heartRateBpm',
  'speedKph',
  'estimatedWatts',
  'targetWatts',
  'targetHeartRateBpm',
  'stepIndex',
  'workoutSecond',
] as const

/** One second of a ride. */
export interface RideSample extends Readonly<Partial<Record<(typeof readings)[number], number>>> {
  /** Seconds since the ride started. */
  readonly t: number
  /** Milliseconds since 1970. */
  readonly timestamp: number
}

/** The second of the ride, then the time between two heart beats in milliseconds. */
export type RrInterval = readonly [second: number, ms: number]

/** A ride has up to 86,400 samples: a plain loop reads them faster than their JSON parses. */
export const rideSamples = checkedList<RideSample>(rideLimits.samples, sampleFault)
export const rrIntervals = checkedList<RrInterval>(rideLimits.rrIntervals, rrFault)

interface Fault {
  readonly path: readonly (string | number)[]
  readonly message: string
}

function sampleFault(sample: unknown): Fault | undefined {
  if (typeof sample !== 'object' || sample === null) return { path: [], message: 'Expected a sample' }
  const { t, timestamp, workoutSecond } = sample as Partial<Record<string, unknown>>
  if (!(isNumber(t) && t >= 0)) return { path: ['t'], message: 'Expected a second of the ride' }
  if (!isNumber(timestamp)) return { path: ['timestamp'], message: 'Expected milliseconds since 1970' }
  for (const reading of readings) {
    const value = (sample as Partial<Record<string, unknown>>)[reading]
    if (value !== undefined && !isNumber(value)) return { path: [reading], message: 'Expected a number' }
  }
  if (workoutSecond !== undefined && (workoutSecond as number) < 0) {
    return { path: ['workoutSecond'], message: 'Expected a second of the workout' }
  }
  return undefined
}

function rrFault(interval: unknown): Fault | undefined {
  if (!Array.isArray(interval) || interval.length !== 2) return { path: [], message: 'Expected a pair' }
  const [second, ms]: unknown[] = interval
  if (!(isNumber(second) && second >= 0 && second <= rideLimits.samples)) {
    return { path: [0], message: 'Expected a second of the ride' }
  }
  if (!(isNumber(ms) && ms > 0 && ms <= 5000)) return { path: [1], message: 'Expected 0 to 5000 ms' }
  return undefined
}

/* @__NO_SIDE_EFFECTS__ */
function checkedList<Item>(max: number, faultOf: (item: unknown) => Fault | undefined) {
  return z.custom<readonly Item[]>().check((payload) => {
    const items: unknown = payload.value
    const refuse = (message: string, path: readonly (string | number)[] = []) => {
      payload.issues.push({ code: 'custom', input: items, path: [...path], message })
    }
    if (!Array.isArray(items)) return refuse('Expected a list')
    if (items.length > max) return refuse(`Expected at most ${max} entries`)
    for (let index = 0; index < items.length; index += 1) {
      const fault = faultOf(items[index])
      if (fault) return refuse(fault.message, [index, ...fault.path])
    }
  })
}
