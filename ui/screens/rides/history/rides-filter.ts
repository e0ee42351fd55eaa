import { present } from '#core/base/present.ts'
import type { RidesQuery } from '#core/contract/records/ride-records.ts'

export interface RidesFilter {
  /** As it was typed. */
  readonly name: string
  readonly place: 'all' | 'indoor' | 'outdoor'
}

export const noRidesFilter: RidesFilter = { name: '', place: 'all' }

export function isRideFilterActive({ name, place }: RidesFilter): boolean {
  return name.trim() !== '' || place !== 'all'
}

export function ridesQuery({ name, place }: RidesFilter): RidesQuery {
  return present({ name: name.trim() || undefined, place: place === 'all' ? undefined : place })
}
