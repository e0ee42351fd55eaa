import { addDays, type Day, instantOf, localMidnightIso } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import type { NightFact } from '#core/nights/night-fields.ts'
import { trackerSends } from '#core/nights/sleep-trackers.ts'
import { type NightTracker, nightTrackers } from '#core/nights/tracker-readings.ts'

export interface MadeNightsOptions {
  /** The morning of the newest night. */
  readonly today: Day
  readonly trackers?: readonly NightTracker[]
  readonly count?: number
}

/** Nights back from today that are not as the others, by what is special about them. */
export const madeNights = {
  /** Three hours of sleep. */
  short: 9,
  /** No tracker recorded anything. */
  none: 12,
  /** Asleep at half past four in the morning, up after noon. */
  late: 17,
  /** Slept nine hours east of home. */
  abroad: [24, 25, 26],
  /** The ring lay in a drawer. */
  ringGap: [140, 230],
} as const

const minuteMs = 60_000

/** Years of nights as sleep trackers tell them, the same for every run: with gaps, late nights and a journey. */
export function makeNights(options: MadeNightsOptions): WellnessDay[] {
  const { today, trackers = ['eight_sleep', 'oura'], count = 3 * 365 } = options
  return trackers.flatMap((tracker) =>
    Array.from({ length: count }, (_, back) => back)
      .filter((back) => isRecorded(tracker, back))
      .map((back) => makeNight(tracker, addDays(today, -back), back)),
  )
}

function isRecorded(tracker: NightTracker, back: number): boolean {
  if (back === madeNights.none) return false
  const [from, to] = madeNights.ringGap
  if (tracker === 'oura' && back >= from && back < to) return false
  // now and then the battery is empty, but not these weeks
  return back < 14 || chance(back, nightTrackers.indexOf(tracker)) > 0.05
}

function makeNight(tracker: NightTracker, day: Day, back: number): WellnessDay {
  const index = nightTrackers.indexOf(tracker)
  // how the rider is doing comes and goes over the weeks, and differs from night to night
  const form = Math.sin(back / 19) * 0.6 + (chance(back, 7) - 0.5) * 1.6
  const own = chance(back, 11 + index) - 0.5
  const times = timesOf(back, form)
  const sleepSeconds = Math.round((times.minutes - 25 - 12 * chance(back, 3)) * 60)
  const stages = { deep: 0.17 + 0.04 * own, rem: 0.23 + 0.05 * (chance(back, 5) - 0.5) }
  const deepSeconds = Math.round(sleepSeconds * stages.deep)
  const remSeconds = Math.round(sleepSeconds * stages.rem)
  const start = Date.parse(localMidnightIso(day)) + times.asleepAt * minuteMs
  const end = start + times.minutes * minuteMs
  const arrived = Math.max(end + 12 * minuteMs, Date.parse(localMidnightIso(day)) + 400 * minuteMs)
  const at = instantOf(arrived)
  const latencyAsleepSeconds = Math.round((6 + 14 * chance(back, 4)) * 60)
  const sends = (fact: NightFact) => trackerSends(tracker, fact)
  return present<WellnessDay>({
    id: `wd_${tracker.replaceAll('_', '')}${day.replaceAll('-', '')}`,
    provider: tracker,
    day,
    sleepScore: Math.round(78 + 9 * form + 4 * own),
    sleepSeconds,
    timeInBedSeconds: times.minutes * 60 + latencyAsleepSeconds,
    ...(sends('stages')
      ? {
          deepSeconds,
          remSeconds,
          lightSeconds: sleepSeconds - deepSeconds - remSeconds,
          awakeSeconds: times.minutes * 60 - sleepSeconds,
        }
      : {}),
    hrvMs: sends('hrv')
      ? oneDecimal((tracker === 'oura' ? 52 : 61) * Math.exp(0.11 * form + 0.08 * own))
      : undefined,
    restingHeartRate: oneDecimal([53, 50, 55][index]! - 1.6 * form + 1.2 * own),
    respiratoryRate: oneDecimal(14.2 - 0.25 * form + 0.3 * own),
    latencyAsleepSeconds,
    latencyOutSeconds: Math.round(8 * chance(back, 6) * 60),
    ...(tracker === 'eight_sleep'
      ? {
          bedTempC: oneDecimal(27.5 + own),
          roomTempC: oneDecimal(19.4 + 1.8 * Math.sin(back / 58) + own),
          tossAndTurns: Math.round(14 - 4 * form + 5 * own),
          snoreSeconds: Math.round(Math.max(0, 9 + 16 * own) * 60),
          sleepDebtSeconds: 28_800 - sleepSeconds,
        }
      : {}),
    sleepStart: instantOf(start),
    sleepEnd: instantOf(end),
    createdAt: at,
    updatedAt: at,
  })
}

/** When the rider fell asleep, in minutes after the morning's midnight, and how long until they were up. */
function timesOf(back: number, form: number): { readonly asleepAt: number; readonly minutes: number } {
  if (back === madeNights.short) return { asleepAt: 190, minutes: 200 }
  if (back === madeNights.late) return { asleepAt: 270, minutes: 500 }
  const asleepAt = Math.round(-60 + 70 * (chance(back, 2) - 0.5))
  const minutes = Math.round(470 + 32 * form)
  const isAbroad = madeNights.abroad.some((each) => each === back)
  return { asleepAt: isAbroad ? asleepAt - 9 * 60 : asleepAt, minutes }
}

/** From 0 to 1, the same for the same night. */
function chance(back: number, kind: number): number {
  const value = Math.sin(back * 12.9898 + kind * 78.233) * 43_758.5453
  return value - Math.floor(value)
}

const oneDecimal = (value: number) => Math.round(value * 10) / 10
