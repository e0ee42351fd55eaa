import type { LocalAppRide } from '#core/contract/records/local-app-records.ts'
import { summaryOf } from './ride-summary.ts'

interface Target {
  readonly second: number
  readonly value: number
}

interface Interval {
  readonly start: number
  readonly end: number
  readonly name: string
}

const highestWatts = 3_000
const longestSeconds = 86_400
const toleratedBadShare = 0.01
const timestamp = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d+)?Z$/

/** One ride as TrainerRoad keeps it: a text of lines, each with its kind and fields between tabs. */
export function readWorkoutRecord(text: string): LocalAppRide | 'empty' | 'not_recognised' {
  const targets: Target[] = []
  const intervals: Interval[] = []
  const powers = new Map<number, number | undefined>()
  let [lines, badLines] = [0, 0]
  let startedAt: number | undefined
  for (const line of text.split(/\r?\n/)) {
    const [kind, ...fields] = line.split('\t')
    if (kind === '0') {
      const [second, value] = [numberIn(fields[0]), numberIn(fields[1])]
      if (second !== undefined && value !== undefined) targets.push({ second, value })
    } else if (kind === '1') {
      const [start, end, name] = [numberIn(fields[0]), numberIn(fields[1]), fields[2]]
      if (start !== undefined && end !== undefined && name !== undefined) intervals.push({ start, end, name })
    } else if (kind === '2') {
      lines += 1
      const [second, watts] = [numberIn(fields[0]), numberIn(fields[3])]
      const isSecond =
        second !== undefined && Number.isInteger(second) && second >= 0 && second < longestSeconds
      const isPower = fields[3] === 'null' || (watts !== undefined && watts >= 0 && watts <= highestWatts)
      if (fields.length < 8 || !isSecond || !isPower) {
        badLines += 1
        continue
      }
      powers.set(second, watts)
      const moment = startedAt === undefined && fields.slice(7).find((field) => timestamp.test(field))
      if (moment) startedAt = Date.parse(moment) - second * 1000
    }
  }
  if (lines === 0) return 'empty'
  if (badLines > lines * toleratedBadShare || startedAt === undefined || powers.size === 0) {
    return 'not_recognised'
  }
  const seconds = [...powers.keys()].sort((a, b) => a - b)
  const [first = 0, last = 0] = [seconds[0], seconds.at(-1)]
  return summaryOf({
    source: 'trainerroad',
    startedAt,
    durationSeconds: powers.size,
    powers: Array.from({ length: last - first + 1 }, (_, index) => powers.get(first + index)),
    rampTest: isRampTestRecord(intervals, targets),
  })
}

function numberIn(field: string | undefined): number | undefined {
  const number = field === undefined || field.trim() === '' ? Number.NaN : Number(field)
  return Number.isFinite(number) ? number : undefined
}

/** At least five steps of a minute each, and each harder than the one before. */
function isRampTestRecord(intervals: readonly Interval[], targets: readonly Target[]): boolean {
  const steps = intervals
    .filter(({ start, end, name }) => /^Step \d+$/.test(name) && end - start === 60)
    .sort((a, b) => a.start - b.start)
  const targetAt = (second: number) => targets.findLast((target) => target.second <= second)?.value
  const values = steps.map(({ start }) => targetAt(start + 30))
  return (
    values.length >= 5 &&
    values.every(
      (value, index) => value !== undefined && (index === 0 || value > (values[index - 1] ?? value)),
    )
  )
}
