import { addDays, type Day, dayMs, parseDay } from '../base/days.ts'
import { countUpTo } from '../base/sorted.ts'
import { meanOfValues, quantileOfSorted } from '../base/statistics.ts'

interface DayValue {
  readonly day: Day
  readonly value?: number | undefined
}

export interface Band {
  readonly lower: number
  readonly upper: number
}

export type NightFlag = 'hrv-under-range' | 'breathing-over-range'

const breathingOver = 0.5

export function daysFromTo(from: Day, to: Day): Day[] {
  const days: Day[] = []
  for (let day = from; day <= to; day = addDays(day, 1)) days.push(day)
  return days
}

/** The mean over each day and the days before it; with `log` the geometric mean of the positive values. */
export function rollingMeans(
  series: readonly DayValue[],
  window: number,
  options: { readonly log?: boolean; readonly minNights?: number; readonly at?: readonly Day[] } = {},
): DayValue[] {
  const { log = false, minNights = 3, at = series.map(({ day }) => day) } = options
  const valuesIn = windowReader(series, window)
  return at.map((day) => {
    const values = log
      ? valuesIn(day)
          .filter((value) => value > 0)
          .map(Math.log)
      : valuesIn(day)
    if (values.length === 0 || values.length < minNights) return { day }
    const mean = meanOfValues(values)
    return { day, value: log ? Math.exp(mean) : mean }
  })
}

/** The middle three fifths of the values over each day and the days before it. */
export function rollingBands(
  series: readonly DayValue[],
  window: number,
  options: { readonly minNights?: number; readonly at?: readonly Day[] } = {},
): { readonly day: Day; readonly band?: Band }[] {
  const { minNights = 14, at = series.map(({ day }) => day) } = options
  const valuesIn = windowReader(series, window)
  return at.map((day) => {
    const values = valuesIn(day)
    if (values.length === 0 || values.length < minNights) return { day }
    const sorted = values.sort((a, b) => a - b)
    return { day, band: { lower: quantileOfSorted(sorted, 0.2), upper: quantileOfSorted(sorted, 0.8) } }
  })
}

export function nightFlags(
  night: { readonly hrvMs?: number | undefined; readonly respiratoryRate?: number | undefined },
  bands: { readonly hrv?: Band | undefined; readonly breathing?: Band | undefined },
): NightFlag[] {
  const flags: NightFlag[] = []
  if (night.hrvMs !== undefined && bands.hrv && night.hrvMs < bands.hrv.lower) flags.push('hrv-under-range')
  if (
    night.respiratoryRate !== undefined &&
    bands.breathing &&
    night.respiratoryRate >= bands.breathing.upper + breathingOver
  ) {
    flags.push('breathing-over-range')
  }
  return flags
}

function windowReader(series: readonly DayValue[], window: number): (day: Day) => number[] {
  const known = series
    .flatMap(({ day, value }) => (value === undefined ? [] : [{ day: dayNumber(day), value }]))
    .sort((a, b) => a.day - b.day)
  const days = known.map(({ day }) => day)
  const values = known.map(({ value }) => value)
  return (day) => {
    const last = dayNumber(day)
    return values.slice(countUpTo(days, last - window), countUpTo(days, last))
  }
}

const dayNumber = (day: Day) => parseDay(day) / dayMs
