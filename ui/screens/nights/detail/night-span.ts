import type { NightSeries, WellnessDay } from '#core/contract/records/integration-records.ts'

/** The time that a night's charts cover, in milliseconds. */
export interface NightSpan {
  readonly start: number
  readonly end: number
  /** Where the stages and the snoring begin. */
  readonly stagesStart: number
}

const leastMs = 60_000

export function nightSpan(
  series: NightSeries,
  night: Pick<WellnessDay, 'day' | 'sleepStart' | 'sleepEnd'>,
): NightSpan {
  const fallback = {
    start: Date.parse(night.sleepStart ?? `${night.day}T00:00:00.000Z`),
    end: Date.parse(night.sleepEnd ?? `${night.day}T08:00:00.000Z`),
  }
  const measured = series.heartRate?.[0]?.[0] ?? series.rmssd?.[0]?.[0]
  const stagesStart = measured === undefined ? fallback.start : Date.parse(measured)
  const moments = [
    ...[series.heartRate, series.rmssd, series.respiratoryRate].flatMap((points = []) =>
      points.map(([at]) => Date.parse(at)),
    ),
    ...[series.tossAndTurns, series.shortAwakenings].flatMap((marks = []) =>
      marks.map((at) => Date.parse(at)),
    ),
  ]
  const start =
    measured === undefined ? moments.reduce((a, b) => Math.min(a, b), fallback.start) : stagesStart
  const asleep = (series.stages ?? []).reduce((sum, { seconds }) => sum + seconds * 1000, 0)
  const end = moments.reduce((a, b) => Math.max(a, b), Math.max(fallback.end, stagesStart + asleep))
  return { start, end: Math.max(end, start + leastMs), stagesStart }
}

/** The same, but ending with the last reading. */
export function seriesSpan(series: NightSeries, span: NightSpan): NightSpan {
  const lasts = [series.heartRate, series.rmssd, series.respiratoryRate].flatMap((points) => {
    const last = points?.at(-1)
    return last ? [Date.parse(last[0])] : []
  })
  if (lasts.length === 0) return span
  return { ...span, end: Math.min(span.end, Math.max(span.start + leastMs, ...lasts)) }
}

/** From 0 to 1 across the span. */
export function shareOf({ start, end }: NightSpan, at: number): number {
  return (at - start) / (end - start)
}
