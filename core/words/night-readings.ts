import { formatRelativeDay } from '../base/day-words.ts'
import { addDays, type Day } from '../base/days.ts'
import { roundTo } from '../base/statistics.ts'
import { type NightReading, readingToAbsolute } from '../schedule/night-readings.ts'
import type { NightMeasure, NightTracker, TrackerReading } from '../schedule/tracker-readings.ts'
import { countNoun, minusSign } from './numbers.ts'
import { capitalize, joinWithAnd } from './phrases.ts'
import { sleepTrackers } from './sleep-trackers.ts'

interface MeasureWords {
  readonly title: string
  /** Inside a sentence. */
  readonly name: string
  /** A number of it, with its unit. */
  readonly format: (value: number) => string
  /** How far it lies from the usual, given without its sign. */
  readonly distance: (difference: number) => string
  readonly over: string
  readonly under: string
}

export const measureWords: Readonly<Record<NightMeasure, MeasureWords>> = {
  hrv: {
    title: 'HRV',
    name: 'HRV',
    format: (value) => `${Math.round(value)} ms`,
    distance: (percent) => `${Math.round(percent)}%`,
    over: 'over',
    under: 'under',
  },
  heartRate: {
    title: 'Heart rate overnight',
    name: 'heart rate overnight',
    format: (value) => `${Math.round(value)} bpm`,
    distance: (bpm) => `${Math.round(bpm)} bpm`,
    over: 'over',
    under: 'under',
  },
  breathing: {
    title: 'Breathing',
    name: 'breathing',
    format: (value) => `${value.toFixed(1)} breaths/min`,
    distance: (breaths) => `${smallNumber(breaths)} breaths a minute`,
    over: 'over',
    under: 'under',
  },
  asleep: {
    title: 'Time asleep',
    name: 'time asleep',
    format: formatHoursAsleep,
    distance: sleepDistance,
    over: 'more',
    under: 'less',
  },
}

/** Nights that a tracker needs before its usual counts, and before its spread does. */
const nightsToLearn = 14
const nightsForSpread = 28

/** `about 8% over` */
export function differenceWords(measure: NightMeasure, difference: number): string {
  const { distance, over, under } = measureWords[measure]
  return `about ${distance(Math.abs(difference))} ${difference < 0 ? under : over}`
}

/** Nothing while it is still being learned. */
export function readingValueText(reading: NightReading): string | undefined {
  const { measure, value } = reading
  const toAbsolute = readingToAbsolute(reading)
  return value === undefined || !toAbsolute ? undefined : measureWords[measure].format(toAbsolute(value))
}

/** `about 8% over your usual` */
export function readingVersusUsual({ measure, aboutUsual, difference = 0 }: NightReading): string {
  if (aboutUsual) return 'about your usual'
  return `${differenceWords(measure, difference)}${measure === 'asleep' ? ' than' : ''} your usual`
}

/** `HRV last night: 52 ms, about 8% over your usual` */
export function readingHeadline(reading: NightReading, isLastNight: boolean): string {
  const { measure, read } = reading
  const { title } = measureWords[measure]
  const value = readingValueText(reading)
  if (!read || value === undefined) return `${title}${isLastNight ? ' last night' : ''}: still learning`
  const when = isLastNight && measure !== 'asleep' ? ' last night' : ''
  return `${title}${when}: ${value}, ${readingVersusUsual(reading)}`
}

/** `your HRV was about 8% over your usual`, for the middle of a sentence. */
export function readingChangeWords(reading: NightReading, owner = 'your'): string {
  const { measure, aboutUsual, difference = 0 } = reading
  if (measure === 'asleep') {
    return aboutUsual
      ? 'you slept about as long as usual'
      : `you slept ${differenceWords(measure, difference)} than usual`
  }
  return `${owner} ${measureWords[measure].name} was ${readingVersusUsual(reading)}`
}

/** Where the night lies among the rider's normal ones, or from when on that can be said. */
export function readingSpreadLine(reading: NightReading, day: Day, today: Day): string | undefined {
  const { read, side, trackers, lead } = reading
  if (!read) return undefined
  const usual = capitalize(readingVersusUsual(reading))
  if (side) return `${usual} · ${side} your normal spread over the last 60 nights`
  const nights = trackers.find(({ tracker }) => tracker === lead)?.nights ?? nightsForSpread
  const from = formatRelativeDay(addDays(day, nightsForSpread - nights), today)
  return `${usual}. Your normal spread shows from ${from}`
}

export function comparedInDaysLine({ learnedNights }: Pick<NightReading, 'learnedNights'>): string {
  return `Compared with your usual in ${countNoun(daysToLearn(learnedNights), 'more day', 'more days')}`
}

/** `score`: what a tracker itself says of the night. */
export function stillLearningLine(
  learnedNights: number,
  score?: { readonly tracker: NightTracker; readonly value: number },
): string {
  const line = `Ormelo’s still learning for ${countNoun(daysToLearn(learnedNights), 'more day', 'more days')}.`
  if (!score) return line
  const { name } = sleepTrackers[score.tracker]
  return `${line} ${name} says ${Math.round(score.value)}, but take that with a grain of salt.`
}

/** `From Oura and Eight Sleep`: every tracker that counts for one of the readings. */
export function countedTrackersLine(readings: readonly NightReading[]): string | undefined {
  const counted = new Set(readings.flatMap(countedTrackers))
  return counted.size === 0
    ? undefined
    : `From ${joinWithAnd([...counted].map((tracker) => sleepTrackers[tracker].name))}`
}

/** Why a tracker doesn't count for a reading; nothing when it does. */
export function trackerStateLine(
  { tracker, state, nights }: Pick<TrackerReading, 'tracker' | 'state' | 'nights'>,
  day: Day,
  today: Day,
): string | undefined {
  switch (state) {
    case 'missing':
      return `${capitalize(sleepTrackers[tracker].yours)} has no reading for this night`
    case 'wrong':
      return 'You marked this night wrong'
    case 'learning': {
      const from = formatRelativeDay(addDays(day, nightsToLearn - nights), today)
      return `Ormelo can start using these readings from ${from}`
    }
    case 'counted':
      return undefined
  }
}

/** What would be left of a reading without one of the trackers. */
export function readingWithoutTrackerLine(reading: NightReading, tracker: NightTracker): string {
  const value = readingValueText(reading)
  if (value === undefined) {
    const { name } = measureWords[reading.measure]
    return `Without ${sleepTrackers[tracker].yours}, there wouldn’t be a ${name} reading for this night. No other tracker has enough nights yet.`
  }
  const [only, ...others] = countedTrackers(reading)
  const source = only && others.length === 0 ? `, from ${sleepTrackers[only].yours} alone` : ''
  return `${value}, ${readingVersusUsual(reading)}${source}.`
}

function countedTrackers({ trackers }: NightReading): NightTracker[] {
  return trackers.flatMap(({ tracker, state }) => (state === 'counted' ? [tracker] : []))
}

function daysToLearn(learnedNights: number): number {
  return Math.max(1, nightsToLearn - learnedNights)
}

/** `7 h 05` */
function formatHoursAsleep(minutes: number): string {
  const whole = Math.abs(Math.round(minutes))
  const rest = String(whole % 60).padStart(2, '0')
  return `${minutes <= -0.5 ? minusSign : ''}${Math.floor(whole / 60)} h ${rest}`
}

function sleepDistance(minutes: number): string {
  const rounded = Math.max(5, Math.round(minutes / 5) * 5)
  return rounded < 90 ? `${rounded} min` : formatHoursAsleep(rounded)
}

/** Small ones keep a decimal. */
function smallNumber(value: number): string {
  return value < 1.5 ? String(roundTo(value, 1)) : String(Math.round(value))
}
