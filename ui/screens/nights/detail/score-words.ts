import type { NightMeasure, NightSummary } from '#core/contract/records/integration-records.ts'
import { type ClockStyle, formatTimeOfDay } from '#core/words/measures.ts'
import { formatHoursMinutes, formatSignedHours, formatWholeMinutes } from '#core/words/night-formats.ts'
import { minusSign } from '#core/words/numbers.ts'
import { joinFacts } from '#core/words/phrases.ts'

/** The measures that a tracker's own summary is read for, by their names there. */
export const scoredMeasures: readonly {
  readonly key: string
  readonly label: string
  readonly format: (value: number) => string
}[] = [
  { key: 'hrv', label: 'HRV', format: (value) => `${Math.round(value)} ms` },
  { key: 'heartRate', label: 'Heart rate overnight', format: (value) => `${Math.round(value)} bpm` },
  { key: 'respiratoryRate', label: 'Breathing rate', format: (value) => `${value.toFixed(1)} /min` },
  { key: 'sleepDuration', label: 'Time asleep', format: formatHoursMinutes },
  { key: 'deep', label: 'Deep sleep', format: formatHoursMinutes },
  { key: 'rem', label: 'REM sleep', format: formatHoursMinutes },
  { key: 'waso', label: 'Awake after falling asleep', format: (value) => `${Math.round(value * 100)}%` },
  { key: 'snoring', label: 'Snoring', format: formatWholeMinutes },
]

export function usualRangeWords(measure: NightMeasure, format: (value: number) => string): string {
  const { current, lower, upper } = measure
  const range =
    lower !== undefined && upper !== undefined
      ? `${format(lower)} – ${format(upper)}`
      : upper !== undefined
        ? `up to ${format(upper)}`
        : lower !== undefined
          ? `${format(lower)} and up`
          : '–'
  if (current !== undefined && lower !== undefined && current < lower) return `${range} below`
  if (current !== undefined && upper !== undefined && current > upper) return `${range} above`
  return range
}

/** What else the tracker says, a name and its words each. */
export function summaryFacts(
  summary: NightSummary,
  clock: ClockStyle,
): readonly (readonly [string, string])[] {
  const { routine, sleepDebt, windows, chronotype, socialJetlagSeconds, tags } = summary
  const time = (text: string) => clockText(text, clock)
  const usual = (name: string, times: { readonly current: string; readonly average: string } | undefined) =>
    times && `${name} ${time(times.current)} (usual ${time(times.average)})`
  const window = (name: string, hours: { readonly start: string; readonly end: string } | undefined) =>
    hours && `${name} ${time(hours.start)} – ${time(hours.end)}`
  const latency = routine?.latencyAsleepSeconds?.current
  const facts: readonly (readonly [string, string | undefined])[] = [
    [
      'Routine',
      joinFacts(
        usual('bedtime', routine?.bedtime),
        usual('asleep', routine?.sleepStart),
        usual('up', routine?.wakeUp),
        latency !== undefined && `fell asleep in ${formatWholeMinutes(latency)}`,
      ),
    ],
    [
      'Sleep debt',
      sleepDebt &&
        `${formatSignedHours(sleepDebt.dailySeconds)} compared with a fixed ${formatHoursMinutes(sleepDebt.baselineSeconds).replace(/ 00$/, '')} a night`,
    ],
    [
      'Today’s windows',
      joinFacts(
        window('exercise', windows?.exercise),
        window('focus', windows?.cognitive),
        chronotype && `chronotype ${chronotype}`,
        socialJetlagSeconds !== undefined && `weekend shift ${shiftWords(socialJetlagSeconds)}`,
      ),
    ],
    ['Tagged', tags.map(({ name }) => name).join(', ')],
  ]
  return facts.flatMap(([name, words]) => (words ? [[name, words] as const] : []))
}

/** `07:15`, as the tracker writes it, in the rider's clock. */
function clockText(text: string, clock: ClockStyle): string {
  const match = /^(\d{1,2}):(\d{2})/.exec(text)
  return match ? formatTimeOfDay(Number(match[1]) * 60 + Number(match[2]), clock) : text
}

/** `+45`, `+1 h 5` */
function shiftWords(seconds: number): string {
  const minutes = Math.round(Math.abs(seconds) / 60)
  const hours = Math.floor(minutes / 60)
  return `${seconds < 0 ? minusSign : '+'}${hours > 0 ? `${hours} h ` : ''}${minutes % 60}`
}
