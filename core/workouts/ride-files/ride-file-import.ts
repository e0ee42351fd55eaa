import type { RideDevice, RideSample } from '../../contract/records/ride-records.ts'
import type { FitMessages } from './fit-messages.ts'

/** A ride as read from a file of another program. Times are milliseconds since 1970. */
export type RideFileImport = {
  readonly startedAt: number
  readonly endedAt: number
  readonly samples: readonly RideSample[]
  /** More than half of the records carry a position. */
  readonly hasPositions: boolean
  readonly devices: readonly RideDevice[]
  /** What the ride was read from. */
  readonly messages: FitMessages
  readonly distanceKm?: number
  readonly course?: readonly CoursePoint[] | undefined
  readonly route?: readonly RoutePoint[]
  readonly name?: string
  readonly ftpWatts?: number
  readonly sport?: string
  readonly subSport?: string
}

export type CoursePoint = { readonly t: number; readonly distanceM: number; readonly altitudeM?: number }
export type RoutePoint = readonly [latitude: number, longitude: number]

/** Why a ride file was not brought in, in words for the rider. */
export class RideFileError extends Error {
  override readonly name = 'RideFileError'
}
