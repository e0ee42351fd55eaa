import { localMidnightIso } from '../base/days.ts'
import { present } from '../base/present.ts'
import type { WellnessCorrection } from '../contract/records/goal-records.ts'
import type { WellnessDay } from '../contract/records/integration-records.ts'
import type { RideEffort } from '../contract/records/ride-views.ts'
import { type NightsData, storedNights } from '../nights/nights-data.ts'
import type { TrackerNights } from '../nights/tracker-readings.ts'

/** Stored as they come from the trackers, with the rider's marks. */
export function testNights(
  trackers: readonly TrackerNights[],
  rides: readonly RideEffort[] = [],
): NightsData {
  const stored = ({ tracker, nights }: TrackerNights) =>
    nights.map(({ wrong, ...night }) => {
      const at = localMidnightIso(night.day)
      return present<WellnessDay>({
        ...night,
        ...{ id: `wd_${night.day}`, provider: tracker, createdAt: at, updatedAt: at },
      })
    })
  const own = Object.fromEntries(trackers.map((each) => [each.tracker, stored(each)]))
  const marks = trackers.flatMap(({ tracker, nights }) =>
    nights
      .filter(({ wrong }) => wrong)
      .map(({ day }): WellnessCorrection => {
        const at = localMidnightIso(day)
        return { id: `wcr_${day}`, provider: tracker, day, reason: 'other', createdAt: at, updatedAt: at }
      }),
  )
  return storedNights({ eight_sleep: [], oura: [], sleep_number: [], ...own }, marks, rides)
}
