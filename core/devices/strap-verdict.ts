import { medianOfValues, sumOfValues } from '../base/statistics.ts'
import type { StrapVerdict } from './records.ts'

/** When a heart-rate strap counts as settled on the skin. */
export const strapThresholds = {
  /** Least share of the time that is covered by beats. */
  complete: 0.95,
  minIntervals: 5,
  /** Greatest share of intervals that repeat the one before: a heart is never that even. */
  identicalShare: 0.7,
  minRmssdMs: 1,
  minIntervalMs: 250,
  maxIntervalMs: 2000,
  /** Share of its neighbours' median by which a true beat may differ. */
  artefactDeviation: 0.2,
  artefactNeighbours: 5,
  artefactShare: 0.05,
  windowMs: 30_000,
  settleSpanMs: 20_000,
  losingAfterMs: 10_000,
  heartRateOnlyAfterMs: 60_000,
  /** Share of a settled ride without good beats from which its strap counts as losing contact. */
  rideLosingShare: 0.1,
} as const

interface StrapSample {
  readonly at: number
  readonly rrMs: readonly number[]
  /** Left out by straps that cannot tell. */
  readonly contact?: boolean
}

export interface StrapState {
  readonly verdict: StrapVerdict
  readonly window: readonly StrapSample[]
  readonly firstAt?: number
  readonly settledAt?: number
  readonly failingSince?: number
}

interface RrWindow {
  readonly intervals: readonly number[]
  readonly completeness: number
  readonly rmssdMs: number
  readonly identicalShare: number
  readonly artefactShare: number
  readonly complete: boolean
  readonly varying: boolean
  readonly clean: boolean
}

export const initialStrapState: StrapState = { verdict: 'settling', window: [] }

export function nextStrapVerdict(state: StrapState, sample: StrapSample): StrapState {
  const { at } = sample
  const firstAt = state.firstAt ?? at
  const window = [...state.window.filter((old) => at - old.at < strapThresholds.windowMs), sample]
  const rr = assessRrWindow(window)
  const spanMs = at - (window[0]?.at ?? at)
  const isLong = spanMs >= strapThresholds.settleSpanMs
  if (isLong && rr.complete && rr.varying && rr.clean) {
    return { verdict: 'settled', window, firstAt, settledAt: state.settledAt ?? at }
  }
  if (state.settledAt !== undefined) {
    const failingSince = state.failingSince ?? at
    const isLosing = state.verdict === 'losing_contact' || at - failingSince >= strapThresholds.losingAfterMs
    return {
      verdict: isLosing ? 'losing_contact' : 'settled',
      window,
      firstAt,
      settledAt: state.settledAt,
      failingSince,
    }
  }
  const hasContact = window.every(({ contact }) => contact !== false)
  const sendsNoBeats = rr.intervals.length === 0 && at - firstAt >= strapThresholds.heartRateOnlyAfterMs
  const makesBeatsUp = isLong && rr.complete && !rr.varying
  const verdict = hasContact && (sendsNoBeats || makesBeatsUp) ? 'heart_rate_only' : 'settling'
  return { verdict, window, firstAt }
}

function assessRrWindow(window: readonly StrapSample[]): RrWindow {
  const intervals = beatsOf(window)
  const spanMs = (window.at(-1)?.at ?? 0) - (window[0]?.at ?? 0)
  // the first sample's beats lie before the span
  const coveredMs = sumOfValues(beatsOf(window.slice(1)))
  const completeness = spanMs > 0 ? coveredMs / spanMs : 0
  const differences = intervals.slice(1).map((interval, index) => interval - intervals[index]!)
  const count = Math.max(1, differences.length)
  const rmssdMs = Math.sqrt(differences.reduce((sum, difference) => sum + difference ** 2, 0) / count)
  const identicalShare =
    differences.length === 0 ? 1 : differences.filter((difference) => Math.abs(difference) < 1).length / count
  const artefactShare = intervals.length === 0 ? 0 : countRrArtefacts(intervals) / intervals.length
  return {
    intervals,
    completeness,
    rmssdMs,
    identicalShare,
    artefactShare,
    complete: intervals.length >= strapThresholds.minIntervals && completeness >= strapThresholds.complete,
    varying: identicalShare <= strapThresholds.identicalShare && rmssdMs >= strapThresholds.minRmssdMs,
    clean: artefactShare <= strapThresholds.artefactShare,
  }
}

export function countRrArtefacts(intervals: readonly number[]): number {
  const { minIntervalMs, maxIntervalMs, artefactNeighbours: reach, artefactDeviation } = strapThresholds
  return intervals.filter((interval, index) => {
    if (interval < minIntervalMs || interval > maxIntervalMs) return true
    const neighbours = [
      ...intervals.slice(Math.max(0, index - reach), index),
      ...intervals.slice(index + 1, index + 1 + reach),
    ]
    if (neighbours.length < 2) return false
    const median = medianOfValues(neighbours)
    return Math.abs(interval - median) > artefactDeviation * median
  }).length
}

function beatsOf(samples: readonly StrapSample[]): readonly number[] {
  return samples.flatMap(({ rrMs, contact }) => (contact === false ? [] : rrMs))
}
