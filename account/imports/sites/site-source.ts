import { flag, type Infer, number, optional, record, text } from '#core/contract/records/fields.ts'
import type { SourceFeedback } from '#core/contract/records/ride-records.ts'
import type { ImportSiteId } from '#core/contract/records/session-state.ts'
import type { FtpOnDay } from '../ride-import.ts'
import type { SiteAccess, SitePlace } from './site-access.ts'

/** How one site is asked for the rider and the rider's rides. Its failures are `SiteError`s; it never tries again. */
export interface SiteSource extends SitePlace {
  readonly id: ImportSiteId
  readonly name: string
  readonly ready: boolean
  /** Whether new rides come in every day unless the rider says otherwise. */
  readonly autoByDefault: boolean
  /** Nothing while nobody is signed in. */
  rider(site: SiteAccess): Promise<SiteRider | undefined>
  /** Page by page, the newest rides first. */
  list(site: SiteAccess, rider: SiteRider): AsyncIterable<readonly ListedRide[]>
  /** The ride as a FIT file. */
  download(site: SiteAccess, rider: SiteRider, ride: ListedRide): Promise<Uint8Array>
  /** What the rider said of the ride there. */
  feedback?(site: SiteAccess, rider: SiteRider, ride: ListedRide): Promise<RideFeedback>
}

export interface SiteRider {
  readonly id: string
  readonly timeZone?: string
  readonly ftpWatts?: number
  readonly weightKg?: number
  readonly ftpHistory?: readonly FtpOnDay[]
}

export type ListedRide = Infer<typeof ListedRide>
export const ListedRide = record({
  sourceId: text(),
  /** Milliseconds since 1970. */
  startedAt: optional(number()),
  name: optional(text()),
  hasFeedback: optional(flag),
  outdoor: optional(flag),
})

export interface RideFeedback {
  readonly endedEarly: boolean
  readonly feedback: SourceFeedback
}

/** The instant at which the clocks of a zone showed a time, or nothing for a text or a zone that nobody knows. */
export function zonedTimeToEpoch(text: string, timeZone: string): number | undefined {
  const wallTime = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d/.exec(text)?.[0]
  const asUtc = Date.parse(`${wallTime}Z`)
  if (Number.isNaN(asUtc)) return undefined
  try {
    const offsetAt = zoneOffsets(timeZone)
    // twice, as the offset may change between the two guesses
    return asUtc - offsetAt(asUtc - offsetAt(asUtc))
  } catch {
    return undefined
  }
}

function zoneOffsets(timeZone: string): (ms: number) => number {
  const format = new Intl.DateTimeFormat('en-US', {
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    second: 'numeric',
  })
  return (ms) => {
    const parts = Object.fromEntries(format.formatToParts(ms).map(({ type, value }) => [type, Number(value)]))
    const { year = 0, month = 1, day = 1, hour = 0, minute = 0, second = 0 } = parts
    return Date.UTC(year, month - 1, day, hour, minute, second) - Math.floor(ms / 1000) * 1000
  }
}
