import { instantOf } from '#core/base/days.ts'
import { roundTo } from '#core/base/statistics.ts'
import { type ClockStyle, formatClockTime } from '#core/words/measures.ts'
import { countNoun } from '#core/words/numbers.ts'

type RawRecord = Readonly<Record<string, unknown>>
export type RawSeries = readonly (readonly [time: string, value: number])[]

/** What a value of a tracker's own data is shown as. */
type RawKind =
  | { readonly kind: 'text'; readonly text: string }
  | { readonly kind: 'series'; readonly series: RawSeries }
  | { readonly kind: 'table'; readonly rows: readonly RawRecord[]; readonly keys: readonly string[] }
  | { readonly kind: 'fields'; readonly fields: readonly (readonly [string, unknown])[] }

export function rawKindOf(value: unknown): RawKind {
  if (!isNested(value)) return { kind: 'text', text: rawScalarText(value) }
  if (!Array.isArray(value)) {
    const fields = Object.entries(value)
    return fields.length === 0 ? { kind: 'text', text: '{}' } : { kind: 'fields', fields }
  }
  const list: readonly unknown[] = value
  const series = seriesOf(list)
  if (series) return { kind: 'series', series }
  if (!list.some(isNested)) {
    return { kind: 'text', text: list.length === 0 ? 'none' : list.map(rawScalarText).join(', ') }
  }
  const keys = commonKeys(list)
  if (keys) return { kind: 'table', rows: value, keys }
  return { kind: 'fields', fields: list.map((item, index) => [String(index + 1), item]) }
}

export function rawScalarText(value: unknown): string {
  if (value === null || value === undefined) return '–'
  if (typeof value === 'number') return rawNumberText(value)
  return value === '' ? '""' : String(value)
}

export function rawNumberText(value: number): string {
  return Number.isInteger(value) ? value.toLocaleString('en-GB') : String(roundTo(value, 3))
}

export function rawSizeWords(value: unknown): string {
  if (Array.isArray(value)) return countNoun(value.length, 'item', 'items')
  return countNoun(isNested(value) ? Object.keys(value).length : 0, 'field', 'fields')
}

/** A list may be too long for the arguments of one call. */
export function seriesSummaryText(series: RawSeries, clock: ClockStyle): string {
  const time = (text: string) => rawTimeText(text, clock)
  const [first] = series
  const last = series.at(-1)
  if (!first || !last) return ''
  if (series.length === 1) return `1 reading at ${time(first[0])}: ${rawNumberText(first[1])}`
  let [low, high, sum] = [first[1], first[1], 0]
  for (const [, value] of series) {
    if (value < low) low = value
    if (value > high) high = value
    sum += value
  }
  return `${series.length} readings, ${time(first[0])} to ${time(last[0])} · low ${rawNumberText(low)} · average ${rawNumberText(sum / series.length)} · high ${rawNumberText(high)}`
}

export function rawTimeText(text: string, clock: ClockStyle): string {
  const at = Date.parse(text)
  return Number.isNaN(at) ? text : formatClockTime(instantOf(at), clock)
}

function isNested(value: unknown): value is RawRecord | readonly unknown[] {
  return typeof value === 'object' && value !== null
}

const startsLikeTime = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}/

function seriesOf(list: readonly unknown[]): RawSeries | undefined {
  const series = list.filter(isPoint)
  return series.length > 0 && series.length === list.length ? series : undefined
}

function isPoint(pair: unknown): pair is RawSeries[number] {
  return (
    Array.isArray(pair) &&
    pair.length === 2 &&
    typeof pair[0] === 'string' &&
    startsLikeTime.test(pair[0]) &&
    typeof pair[1] === 'number'
  )
}

/** Of records that all have the same fields, none of them nested. */
function commonKeys(list: readonly unknown[]): readonly string[] | undefined {
  const [first] = list
  if (!isNested(first) || Array.isArray(first)) return undefined
  const keys = Object.keys(first)
  const isAlike = (item: unknown) =>
    isNested(item) &&
    !Array.isArray(item) &&
    Object.keys(item).length === keys.length &&
    keys.every((key) => key in item && !isNested((item as RawRecord)[key]))
  return keys.length > 0 && list.every(isAlike) ? keys : undefined
}
