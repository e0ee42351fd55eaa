import { formatShortDate } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { formatClockTime } from '#core/words/measures.ts'
import type { Units } from '../../parts/services/use-units.ts'

/** `Mon 5 Jan, 18:30` */
export function rideStartWords({ startedAt }: Pick<Ride, 'startedAt'>, clock: Units['clock']): string {
  return `${formatShortDate(localDateOf(startedAt))}, ${formatClockTime(startedAt, clock)}`
}
