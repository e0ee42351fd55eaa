import { type Day, dayMs, parseDay } from '#core/base/days.ts'
import { type RatedRide, rideMatchWeights } from './ride-match.ts'

export type NightTracker = 'eight_sleep' | 'oura' | 'sleep_number'

export const nightMeasures = ['hrv', 'heartRate', 'breathing', 'asleep'] as const
export type NightMeasure = (typeof nightMeasures)[number]

export interface TrackerNight {
  readonly day: Day
  readonly hrvMs?: number | undefined
  readonly restingHeartRate?: number | undefined
  readonly respiratoryRate?: number | undefined
  readonly sleepSeconds?: number | undefined
  readonly timeInBedSeconds?: number | undefined
  readonly wrong?: boolean | undefined
}

export interface TrackerNights {
  readonly tracker: NightTracker
  readonly nights: readonly TrackerNight[]
}

export interface Span {
  readonly low: number
  readonly high: number
}

export interface UsualSpread {
  readonly usual: number
  readonly normal?: Span
}

export interface TrackerReading {
  readonly tracker: NightTracker
  /** How many of its nights up to the day tell the measure. */
  readonly nights: number
  /** The share of the last 60 days that have such a night. */
  readonly completeness: number
  readonly state: 'wrong' | 'missing' | 'learning' | 'counted'
  readonly value?: number
  readonly usual?: number
  readonly normal?: Span
  readonly difference?: number
  readonly weight: number
  readonly share: number
}

export interface NightReading {
  readonly measure: NightMeasure
  readonly trackers: readonly TrackerReading[]
  readonly learnedNights: number
  readonly read: boolean
  readonly aboutUsual: boolean
  readonly lead?: NightTracker
  readonly leadWhy?: 'matched_rides' | 'most_nights'
  readonly difference?: number
  /** Minutes for time asleep; for the others the difference from the usual, in percent for `hrv`. */
  readonly value?: number
  readonly normal?: Span
  readonly side?: 'below' | 'above' | 'within'
  readonly range?: Span
  readonly disagree?: readonly [NightTracker, NightTracker]
}

export interface NightDay {
  readonly day: Day
  readonly measures: Readonly<Record<NightMeasure, NightReading>>
}

const usualDays = 60
const usualMinNights = 14
const normalMinNights = 28
const normalDeviations = 0.75
const shortestNightSeconds = 14_400
/** A tracker with this many nights counts half as much as one with endless nights. */
const halfWeightNights = 45
const minRidesToMatch = 60

const measureSpan: Record<NightMeasure, number> = { hrv: 50, heartRate: 12, breathing: 3, asleep: 180 }
const aboutUsualWithin: Record<NightMeasure, number> = { hrv: 3, heartRate: 1, breathing: 0.3, asleep: 10 }

export function nightValue(night: TrackerNight, measure: NightMeasure): number | undefined {
  const inBed = night.timeInBedSeconds ?? night.sleepSeconds
  if (night.wrong || (inBed !== undefined && inBed < shortestNightSeconds)) return undefined
  const value = {
    hrv: night.hrvMs,
    heartRate: night.restingHeartRate,
    breathing: night.respiratoryRate,
    asleep: night.sleepSeconds === undefined ? undefined : night.sleepSeconds / 60,
  }[measure]
  return value !== undefined && Number.isFinite(value) && value > 0 ? value : undefined
}

/** What one tracker usually reads around a day, once it knows enough nights. */
export function usualSpread(
  nights: readonly TrackerNight[],
  measure: NightMeasure,
  day: Day,
): UsualSpread | undefined {
  return spreadAt(indexNights(nights), measure, dayNumber(day))
}

export function wellnessReadingsOn(
  trackers: readonly TrackerNights[],
  day: Day,
  ratedRides: readonly RatedRide[] = [],
): NightDay {
  return wellnessReadings(trackers, [day], ratedRides)[0]!
}

export function wellnessReadings(
  trackers: readonly TrackerNights[],
  days: readonly Day[],
  ratedRides: readonly RatedRide[] = [],
): NightDay[] {
  const indexed = trackers.map(({ tracker, nights }) => ({ tracker, index: indexNights(nights) }))
  const readTrackers = (measure: NightMeasure, day: Day) =>
    indexed.map(({ tracker, index }) => readTracker(tracker, index, measure, dayNumber(day)))
  const weightsOn =
    ratedRides.length < minRidesToMatch
      ? () => undefined
      : rideMatchWeights(ratedRides, days, nightMeasures, readTrackers)

  return days.map((day) => {
    const read = (measure: NightMeasure) =>
      combine(measure, readTrackers(measure, day), weightsOn(day, measure))
    return {
      day,
      measures: {
        hrv: read('hrv'),
        heartRate: read('heartRate'),
        breathing: read('breathing'),
        asleep: read('asleep'),
      },
    }
  })
}

/** Turns a reading's relative numbers into the unit of the tracker that leads it. */
export function readingToAbsolute(reading: NightReading): ((relative: number) => number) | undefined {
  if (reading.measure === 'asleep') return (minutes) => minutes
  const usual = reading.trackers.find(({ tracker }) => tracker === reading.lead)?.usual
  if (!reading.read || usual === undefined) return undefined
  return reading.measure === 'hrv'
    ? (percent) => usual * (1 + percent / 100)
    : (difference) => usual + difference
}

interface NightIndex {
  readonly byDay: ReadonlyMap<number, TrackerNight>
  readonly firstDay: number
  /** The days that give a measure a value, in order. */
  readonly valued: Readonly<Record<NightMeasure, readonly number[]>>
}

const indexes = new WeakMap<readonly TrackerNight[], NightIndex>()

function indexNights(nights: readonly TrackerNight[]): NightIndex {
  const known = indexes.get(nights)
  if (known) return known
  const byDay = new Map<number, TrackerNight>()
  for (const night of nights) {
    const day = dayNumber(night.day)
    if (!byDay.has(day)) byDay.set(day, night)
  }
  const days = [...byDay.keys()].sort((a, b) => a - b)
  const valuedDays = (measure: NightMeasure) =>
    days.filter((day) => nightValue(byDay.get(day)!, measure) !== undefined)
  const index = {
    byDay,
    firstDay: days[0] ?? Number.POSITIVE_INFINITY,
    valued: {
      hrv: valuedDays('hrv'),
      heartRate: valuedDays('heartRate'),
      breathing: valuedDays('breathing'),
      asleep: valuedDays('asleep'),
    },
  }
  indexes.set(nights, index)
  return index
}

function spreadAt(index: NightIndex, measure: NightMeasure, day: number): UsualSpread | undefined {
  const logarithmic = measure === 'hrv'
  const values: number[] = []
  for (let back = 0; back < usualDays; back += 1) {
    const night = index.byDay.get(day - back)
    const value = night && nightValue(night, measure)
    if (value !== undefined) values.push(logarithmic ? Math.log(value) : value)
  }
  if (values.length < usualMinNights) return undefined
  const back = (value: number) => (logarithmic ? Math.exp(value) : value)
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length
  if (values.length < normalMinNights) return { usual: back(mean) }
  const squares = values.reduce((sum, value) => sum + (value - mean) ** 2, 0)
  const half = normalDeviations * Math.sqrt(squares / (values.length - 1))
  return { usual: back(mean), normal: { low: back(mean - half), high: back(mean + half) } }
}

function readTracker(
  tracker: NightTracker,
  index: NightIndex,
  measure: NightMeasure,
  day: number,
): TrackerReading {
  const valued = index.valued[measure]
  const nights = countUpTo(valued, day)
  const recent = nights - countUpTo(valued, day - usualDays)
  const known = Math.min(usualDays, Math.max(1, day - index.firstDay + 1))
  const completeness = Math.min(1, recent / known)
  const base = { tracker, nights, completeness, weight: 0, share: 0 }

  const night = index.byDay.get(day)
  if (night?.wrong) return { ...base, state: 'wrong' }
  const value = night && nightValue(night, measure)
  if (value === undefined) return { ...base, state: 'missing' }
  const spread = spreadAt(index, measure, day)
  if (!spread) return { ...base, state: 'learning', value }
  return {
    ...base,
    state: 'counted',
    value,
    ...spread,
    difference: measure === 'hrv' ? (value / spread.usual - 1) * 100 : value - spread.usual,
    weight: (nights / (nights + halfWeightNights)) * completeness,
  }
}

type CountedReading = TrackerReading & {
  readonly value: number
  readonly usual: number
  readonly difference: number
}

const isCounted = (reading: TrackerReading): reading is CountedReading => reading.state === 'counted'

function combine(
  measure: NightMeasure,
  unshared: readonly TrackerReading[],
  matchWeight: ((tracker: NightTracker) => number | undefined) | undefined,
): NightReading {
  const { trackers, matched } = withShares(unshared, matchWeight)
  const learnedNights = Math.max(0, ...trackers.map(({ nights }) => nights))
  const counted = trackers.filter(isCounted)
  const [first, ...others] = counted
  if (!first) return { measure, trackers, learnedNights, read: false, aboutUsual: false }

  const lead = others.reduce((best, reading) => (reading.share > best.share ? reading : best), first)
  const difference = counted.reduce((sum, reading) => sum + reading.share * reading.difference, 0)
  const value = measure === 'asleep' ? lead.usual + difference : difference
  const normal = measure === 'asleep' ? lead.normal : sharedNormal(measure, counted)
  // for time asleep the normal is in minutes of sleep, the difference is not
  const normalCentre = measure === 'asleep' ? lead.usual : 0
  const disagree = normal && disagreement(counted, (normal.high - normal.low) / 2)
  return {
    measure,
    trackers,
    learnedNights,
    read: true,
    aboutUsual: normal
      ? difference >= (normal.low - normalCentre) / 2 && difference <= (normal.high - normalCentre) / 2
      : Math.abs(difference) <= aboutUsualWithin[measure],
    lead: lead.tracker,
    leadWhy: matched ? 'matched_rides' : 'most_nights',
    difference,
    value,
    ...(normal ? { normal, side: sideOf(value, normal) } : {}),
    range: rangeAround(measure, value, normal, counted),
    ...(disagree ? { disagree } : {}),
  }
}

function withShares(
  readings: readonly TrackerReading[],
  matchWeight: ((tracker: NightTracker) => number | undefined) | undefined,
): { trackers: TrackerReading[]; matched: boolean } {
  const counted = readings.filter(isCounted)
  const matched =
    matchWeight !== undefined &&
    counted.length > 0 &&
    counted.every(({ tracker }) => matchWeight(tracker) !== undefined)
  const weightOf = (reading: TrackerReading) =>
    matched ? reading.weight * (matchWeight?.(reading.tracker) ?? 1) : reading.weight
  const total = counted.reduce((sum, reading) => sum + weightOf(reading), 0)
  const trackers = readings.map((reading) => {
    if (!isCounted(reading)) return reading
    const weight = weightOf(reading)
    return { ...reading, weight, share: total > 0 ? weight / total : 1 / counted.length }
  })
  return { trackers, matched }
}

/** The normals of the trackers that know one, as differences from their usual, by their shares. */
function sharedNormal(measure: NightMeasure, counted: readonly CountedReading[]): Span | undefined {
  const withNormal = counted.flatMap(({ normal, usual, share }) => (normal ? [{ normal, usual, share }] : []))
  if (withNormal.length === 0) return undefined
  const total = withNormal.reduce((sum, { share }) => sum + share, 0)
  const mean = (end: 'low' | 'high') =>
    withNormal.reduce((sum, { normal, usual, share }) => {
      const difference = measure === 'hrv' ? (normal[end] / usual - 1) * 100 : normal[end] - usual
      return sum + (total > 0 ? share / total : 1 / withNormal.length) * difference
    }, 0)
  return { low: mean('low'), high: mean('high') }
}

function sideOf(value: number, normal: Span): 'below' | 'above' | 'within' {
  if (value < normal.low) return 'below'
  return value > normal.high ? 'above' : 'within'
}

/** How far the trackers' own readings spread round the combined one; an outlier does not widen it. */
function rangeAround(
  measure: NightMeasure,
  value: number,
  normal: Span | undefined,
  counted: readonly CountedReading[],
): Span {
  const span = measureSpan[measure]
  const width = normal ? normal.high - normal.low : span / 10
  const farthest = Math.max(normal ? width : 0, span / 6)
  const distances = counted
    .map((reading) => Math.abs((measure === 'asleep' ? reading.value : reading.difference) - value))
    .filter((distance) => distance <= farthest)
  const half = Math.max(0.1 * width, ...distances)
  return { low: value - half, high: value + half }
}

function disagreement(
  counted: readonly CountedReading[],
  apart: number,
): readonly [NightTracker, NightTracker] | undefined {
  for (const [index, first] of counted.entries()) {
    for (const second of counted.slice(index + 1)) {
      const [under, over] = first.difference < second.difference ? [first, second] : [second, first]
      if (under.difference >= 0 || over.difference <= 0) continue
      if (over.difference - under.difference <= apart) continue
      return over.share > under.share ? [over.tracker, under.tracker] : [under.tracker, over.tracker]
    }
  }
  return undefined
}

function countUpTo(sortedDays: readonly number[], day: number): number {
  let low = 0
  let high = sortedDays.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (sortedDays[middle]! <= day) low = middle + 1
    else high = middle
  }
  return low
}

const dayNumber = (day: Day) => parseDay(day) / dayMs
