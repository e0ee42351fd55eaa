import type { WellnessDay } from '#core/contract/records/integration-records.ts'
import type { NightsChartDay } from '#core/nights/night-days.ts'
import { type NightField, type NumberField, nightNumber } from '#core/nights/night-fields.ts'
import type { Band } from '#core/nights/night-trends.ts'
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

export interface NumberFormat {
  /** The least difference that means something. */
  readonly step: number
  readonly format: (value: number) => string
  readonly formatBare: (value: number) => string
}

/** A number against the rider's usual range of it. */
export interface UsualReading extends Band, NumberFormat {
  readonly value: number
}

export const unmeasured = '–'

export const hoursFormat = { step: 60, format: formatHoursMinutes, formatBare: formatHoursMinutes }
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

type Describe = (night: WellnessDay, day: NightsChartDay, clock: ClockStyle) => TileReading

/** How each thing that a tracker tells of a night is put. */
export const tiles: Readonly<Record<NightField, Describe>> = {
  asleep: numberTile('asleep', 'Asleep', hoursFormat, ({ timeInBedSeconds }) =>
    timeInBedSeconds === undefined ? undefined : `of ${formatHoursMinutes(timeInBedSeconds)} in bed`,
  ),
  deep: stageTile('deep', 'Deep'),
  rem: stageTile('rem', 'REM'),
  light: stageTile('light', 'Light'),
  awake: numberTile('awake', 'Awake in bed', hoursFormat),
  latency: numberTile('latency', 'Fell asleep in', minutes),
  timing: ({ sleepStart, sleepEnd }, _, clock) => ({
    label: 'Asleep at',
    value: sleepStart ? formatClockTime(sleepStart, clock) : unmeasured,
    note: sleepEnd && `woke at ${formatClockTime(sleepEnd, clock)}`,
  }),
  hrv: numberTile('hrv', 'HRV', hrvFormat, (_, { averages }) =>
    averages.hrv === undefined ? undefined : `7-day ${hrvFormat.format(averages.hrv)}`,
  ),
  heartRate: numberTile('heartRate', 'Heart rate overnight', heartRateFormat, (_, { bands }) =>
    usualNote(bands.heartRate, heartRateFormat.formatBare),
  ),
  breathing: numberTile('breathing', 'Breathing', breathingFormat, (_, { bands }) =>
    usualNote(bands.breathing, breathingFormat.formatBare),
  ),
  tossAndTurns: numberTile('tossAndTurns', 'Toss and turns', count),
  snoring: numberTile('snoring', 'Snoring', minutes),
  sleepDebt: numberTile('sleepDebt', 'Sleep debt', signedHours, () => 'compared with 8 h'),
  bedTemp: numberTile('bedTemp', 'Bed temperature', temperatureFormat),
  roomTemp: numberTile('roomTemp', 'Room temperature', temperatureFormat),
}

function numberTile(
  field: NumberField,
  label: string,
  numbers: NumberFormat,
  note?: (night: WellnessDay, day: NightsChartDay) => string | undefined,
): Describe {
  return (night, day) => {
    const value = nightNumber(night, field)
    const band = day.bands[field]
    return {
      label,
      value: value === undefined ? unmeasured : numbers.format(value),
      note: note?.(night, day),
      usual: band && value !== undefined ? { ...band, ...numbers, value } : undefined,
    }
  }
}

function stageTile(field: NumberField, label: string): Describe {
  return numberTile(field, label, hoursFormat, (night) => {
    const seconds = nightNumber(night, field)
    return seconds === undefined || !night.sleepSeconds
      ? undefined
      : `${Math.round((seconds / night.sleepSeconds) * 100)}% of sleep`
  })
}

function usualNote(band: Band | undefined, format: (value: number) => string): string | undefined {
  return band && `usual ${format(band.lower)}–${format(band.upper)}`
}
