import { type Day, daysBetween } from '../../base/days.ts'
import { present } from '../../base/present.ts'
import { medianOfValues } from '../../base/statistics.ts'
import type { DayVerdict, WeekProfile } from '../../contract/records/estimate-records.ts'
import { slotMinuteChoices } from '../usual-week.ts'
import { rhythmStages } from './rhythm-stages.ts'
import type { RhythmSummary, RiddenDates, WeekdayRides } from './rhythm-summary.ts'
import { rhythmThresholds } from './rhythm-thresholds.ts'

const { proposeAt, leanFrom, dayMinRides, offAfterDates, longRideSeconds } = rhythmThresholds

/** What the rider's own rides say about each weekday. */
export function judgeRhythm(summary: RhythmSummary): WeekProfile {
  return {
    judge: rhythmStages.judge,
    asOf: summary.asOf,
    days: summary.weekdays.map((rides) => judgeWeekday(rides, summary)),
    notes: [],
  }
}

/** The dates that count for a weekday: recent ones, or the last season of a rider who has paused since. */
export function countedDates(rides: WeekdayRides, { weekdays }: RhythmSummary): RiddenDates {
  const rodeLately = weekdays.some(({ recent }) => recent.ridden.length > 0)
  return rodeLately ? rides.recent : (rides.older ?? rides.recent)
}

/** The shortest of the usual lengths that has room for the rider's rides. */
export function usualMinutes(seconds: number): (typeof slotMinuteChoices)[number] {
  return slotMinuteChoices.find((minutes) => minutes * 60 >= seconds) ?? slotMinuteChoices.at(-1)!
}

function judgeWeekday(rides: WeekdayRides, summary: RhythmSummary): DayVerdict {
  const counted = countedDates(rides, summary)
  const { dates, ridden } = counted
  const share = shareRidden(counted)
  const value = share >= leanFrom ? 'ride' : counted.leftOut >= offAfterDates ? 'off' : 'unknown'
  const seconds = ridden.map((each) => each.seconds)
  const long = seconds.filter((each) => each >= longRideSeconds).length
  return present<DayVerdict>({
    weekday: rides.weekday,
    value,
    probability: value === 'off' ? 1 - share : share,
    distribution: { off: 1 - share, ride: share },
    evidence: [rides.recent, ...(rides.older ? [rides.older] : [])].map(({ from, to, ...each }, index) => ({
      episode: index === 0 ? 'recent' : 'older',
      words: `${each.ridden.length} of ${each.dates}`,
      count: each.ridden.length,
      from,
      to,
    })),
    freshness: freshnessOf(rides, counted, summary.asOf),
    note: '',
    minutes: seconds.length > 0 ? usualMinutes(medianOfValues(seconds)) : undefined,
    longRide: dates > 0 ? { probability: Math.min(1, long / dates), count: long } : undefined,
  })
}

function shareRidden({ dates, ridden }: RiddenDates): number {
  return dates === 0 ? 0 : ridden.length / dates
}

function freshnessOf(rides: WeekdayRides, counted: RiddenDates, asOf: Day): DayVerdict['freshness'] {
  const lastSeen = (rides.recent.ridden.at(-1) ?? rides.older?.ridden.at(-1))?.date
  if (!lastSeen) return { status: 'none', basis: 'none' }
  const ageDays = daysBetween(lastSeen, asOf)
  const status = ageDays <= 30 ? 'current' : ageDays <= rhythmThresholds.recentDays ? 'ageing' : 'old'
  return { lastSeen, ageDays, status, basis: basisOf(rides, counted) }
}

function basisOf({ recent, older }: WeekdayRides, counted: RiddenDates): DayVerdict['freshness']['basis'] {
  const count = recent.ridden.length
  if (count >= dayMinRides) return 'recent'
  if (counted !== recent) return 'old_only'
  const wasHabit = older && older.ridden.length >= dayMinRides && shareRidden(older) >= proposeAt
  if (wasHabit) return count > 0 ? 'old_confirmed' : 'contested'
  return count > 0 ? 'thin' : 'none'
}
