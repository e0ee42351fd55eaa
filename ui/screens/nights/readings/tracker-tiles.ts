import type { Instant } from '#core/base/days.ts'
import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import type { NightsChartDay, RangedField } from '#core/nights/night-days.ts'
import type { Band } from '#core/nights/night-trends.ts'
import type { NightFact } from '#core/nights/sleep-trackers.ts'
import { type ClockStyle, formatClockTime } from '#core/words/measures.ts'
import {
  type ChangeWords,
  formatHoursMinutes,
  formatSignedHours,
  formatWholeMinutes,
} from '#core/words/night-formats.ts'

/** One line of a card of readings. */
export interface TileReading {
  readonly label: string
  readonly value: string
  readonly delta?: ChangeWords
  readonly note?: string | undefined
  readonly usual?: UsualReading | undefined
}

/** A number against the rider's usual range of it. */
export interface UsualReading extends Band {
  readonly value: number
  /** The least difference that means something. */
  readonly step: number
  readonly format: (value: number) => string
  readonly formatBare: (value: number) => string
}

interface Tile {
  readonly label: string
  readonly needs?: NightFact
  readonly read: (night: WellnessDay) => number | Instant | undefined
  readonly describe: (night: WellnessDay, day: NightsChartDay, clock: ClockStyle) => TileReading
}

export const unmeasured = '–'

const hours = { step: 60, format: formatHoursMinutes, formatBare: formatHoursMinutes }
const minutes = { step: 60, format: formatWholeMinutes, formatBare: formatWholeMinutes }
const signedHours = { step: 60, format: formatSignedHours, formatBare: formatSignedHours }
const count = { step: 1, format: String, formatBare: (value: number) => value.toFixed(0) }

function measureFormat(decimals: number, unit: string) {
  return {
    step: 10 ** -decimals,
    format: (value: number) => `${value.toFixed(decimals)} ${unit}`,
    formatBare: (value: number) => value.toFixed(decimals),
  }
}

export const hrvFormat = measureFormat(0, 'ms')
export const heartRateFormat = measureFormat(0, 'bpm')
export const breathingFormat = measureFormat(1, '/min')
const temperatureFormat = measureFormat(1, '°C')

/** What a tracker tells of a night, in the order of the cards. */
export const tiles = {
  asleep: numberTile(
    'Asleep',
    undefined,
    'asleep',
    ({ sleepSeconds }) => sleepSeconds,
    hours,
    (night) =>
      night.timeInBedSeconds === undefined
        ? undefined
        : `of ${formatHoursMinutes(night.timeInBedSeconds)} in bed`,
  ),
  deep: stageTile('Deep', 'deep', ({ deepSeconds }) => deepSeconds),
  rem: stageTile('REM', 'rem', ({ remSeconds }) => remSeconds),
  light: stageTile('Light', 'light', ({ lightSeconds }) => lightSeconds),
  awake: numberTile('Awake in bed', 'stages', 'awake', ({ awakeSeconds }) => awakeSeconds, hours),
  latency: numberTile('Fell asleep in', 'latency', 'latency', (night) => night.latencyAsleepSeconds, minutes),
  timing: {
    label: 'Asleep at',
    needs: 'timing',
    read: ({ sleepStart }) => sleepStart,
    describe: ({ sleepStart, sleepEnd }, _, clock) => ({
      label: 'Asleep at',
      value: sleepStart ? formatClockTime(sleepStart, clock) : unmeasured,
      note: sleepEnd && `woke at ${formatClockTime(sleepEnd, clock)}`,
    }),
  },
  hrv: numberTile(
    'HRV',
    'hrv',
    'hrv',
    ({ hrvMs }) => hrvMs,
    hrvFormat,
    (_, { averages }) => (averages.hrv === undefined ? undefined : `7-day ${hrvFormat.format(averages.hrv)}`),
  ),
  heartRate: numberTile(
    'Heart rate overnight',
    'restingHeartRate',
    'heartRate',
    ({ restingHeartRate }) => restingHeartRate,
    heartRateFormat,
    (_, { bands }) => usualNote(bands.heartRate, heartRateFormat.formatBare),
  ),
  breathing: numberTile(
    'Breathing',
    'breathing',
    'breathing',
    ({ respiratoryRate }) => respiratoryRate,
    breathingFormat,
    (_, { bands }) => usualNote(bands.breathing, breathingFormat.formatBare),
  ),
  tossAndTurns: numberTile(
    'Toss and turns',
    'tossAndTurns',
    'tossAndTurns',
    (night) => night.tossAndTurns,
    count,
  ),
  snoring: numberTile('Snoring', 'snoring', 'snoring', ({ snoreSeconds }) => snoreSeconds, minutes),
  sleepDebt: numberTile(
    'Sleep debt',
    'sleepDebt',
    'sleepDebt',
    ({ sleepDebtSeconds }) => sleepDebtSeconds,
    signedHours,
    () => 'compared with 8 h',
  ),
  bedTemp: numberTile(
    'Bed temperature',
    'temperature',
    'bedTemp',
    ({ bedTempC }) => bedTempC,
    temperatureFormat,
  ),
  roomTemp: numberTile(
    'Room temperature',
    'temperature',
    'roomTemp',
    ({ roomTempC }) => roomTempC,
    temperatureFormat,
  ),
} as const satisfies Readonly<Record<string, Tile>>

export type TileName = keyof typeof tiles
export const tileNames = Object.keys(tiles) as TileName[]

type NumberFormat = Pick<UsualReading, 'step' | 'format' | 'formatBare'>

function numberTile(
  label: string,
  needs: NightFact | undefined,
  field: RangedField,
  read: (night: WellnessDay) => number | undefined,
  numbers: NumberFormat,
  note?: (night: WellnessDay, day: NightsChartDay) => string | undefined,
): Tile {
  return {
    label,
    ...(needs ? { needs } : {}),
    read,
    describe: (night, day) => {
      const value = read(night)
      const band = day.bands[field]
      return {
        label,
        value: value === undefined ? unmeasured : numbers.format(value),
        note: note?.(night, day),
        usual: band && value !== undefined ? { ...band, ...numbers, value } : undefined,
      }
    },
  }
}

function stageTile(
  label: string,
  field: RangedField,
  read: (night: WellnessDay) => number | undefined,
): Tile {
  return numberTile(label, 'stages', field, read, hours, (night) => {
    const seconds = read(night)
    return seconds === undefined || !night.sleepSeconds
      ? undefined
      : `${Math.round((seconds / night.sleepSeconds) * 100)}% of sleep`
  })
}

function usualNote(band: Band | undefined, format: (value: number) => string): string | undefined {
  return band && `usual ${format(band.lower)}–${format(band.upper)}`
}
