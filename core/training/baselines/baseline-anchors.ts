import { type Day, daysBetween, type Instant } from '../../base/days.ts'
import type { Anchor } from '../../contract/records/goal-records.ts'
import type { FtpEffort, PowerEffort } from '../ftp/ftp-efforts.ts'
import type { HistoryEstimate } from '../ftp/history-estimate.ts'
import { historyMaxHrApplies, type MaxHrEstimate } from '../heart/max-heart-rate.ts'
import { type RestingHrEstimate, restingHrFromNights } from '../heart/resting-heart-rate.ts'
import { foundMaxHrAnchor, latestAnchorOf, maxHrAnchor } from './anchor-pickers.ts'
import type { BaselineInput, BaselineReport } from './baseline-report.ts'

/** A measurement before it is stored. */
export type NewAnchor = Omit<Anchor, 'id' | 'createdAt' | 'updatedAt'>

const restingHrAgainAfterDays = 7

/** What the report found that the store does not hold yet. */
export function baselineAnchorsToWrite(
  input: Pick<BaselineInput, 'anchors' | 'rides' | 'nights' | 'today'>,
  { ftp, power5, historyMaxHr }: Pick<BaselineReport, 'ftp' | 'power5' | 'historyMaxHr'>,
): NewAnchor[] {
  const { anchors, rides, nights, today } = input
  const found: NewAnchor[] = []
  // an estimate can be dated before the latest anchor, which alone would not show that it is stored
  const add = (anchor: NewAnchor) => {
    const isStored = anchors.some(
      (old) => old.kind === anchor.kind && old.method === anchor.method && sameAnchorValue(anchor, old),
    )
    if (!isStored) found.push(anchor)
  }
  // a ramp test that may have been left early measured nothing
  if (ftp && !ftp.history.best.leftTest) add(ftpAnchor(ftp.history))
  if (power5) add(power5Anchor(power5.history))
  if (historyMaxHrApplies(maxHrAnchor(anchors), historyMaxHr)) {
    const last = foundMaxHrAnchor(anchors, rides)
    const isNew = last?.value !== historyMaxHr.value || last.method !== historyMaxHr.method
    if (isNew) add(historyMaxHrAnchor(historyMaxHr))
  }
  const restingHr = restingHrFromNights(nights, today)
  if (restingHr) {
    const anchor = nightsAnchor(restingHr)
    const last = latestAnchorOf(
      anchors.filter((old) => old.source !== 'rider'),
      'resting_hr',
    )
    const isDue =
      !last || daysBetween(dayOf(last.measuredAt), dayOf(anchor.measuredAt)) >= restingHrAgainAfterDays
    if (isDue || last.value !== anchor.value) add(anchor)
  }
  return found
}

function sameAnchorValue(anchor: NewAnchor, old: NewAnchor): boolean {
  return (
    anchor.value === old.value &&
    anchor.low === old.low &&
    anchor.high === old.high &&
    anchor.source === old.source &&
    anchor.measuredAt === old.measuredAt
  )
}

function ftpAnchor(history: HistoryEstimate<FtpEffort>): NewAnchor {
  return {
    kind: 'ftp',
    ...historyFields(history),
    source: history.best.method === 'ramp_test' ? 'ramp_test' : 'history',
    tightenedBy: 'benchmark',
  }
}

function power5Anchor(history: HistoryEstimate): NewAnchor {
  return { kind: 'power_5min', ...historyFields(history), source: 'history', tightenedBy: 'hard_effort' }
}

function historyFields(history: HistoryEstimate<PowerEffort>) {
  const { value, low, high, state, method, best, newest, evidenceCount } = history
  const measuredAt = newest.startedAt
  return {
    value: Math.round(value),
    low,
    high,
    state,
    method,
    rideId: best.rideId,
    evidenceCount,
    measuredAt,
  }
}

function historyMaxHrAnchor(estimate: MaxHrEstimate): NewAnchor {
  return { kind: 'max_hr', ...estimate, source: 'history', tightenedBy: 'ramp_test' }
}

function nightsAnchor({ provider, ...estimate }: RestingHrEstimate): NewAnchor {
  const method = `${estimate.method}:${provider}`
  return { kind: 'resting_hr', ...estimate, source: 'nights', method, tightenedBy: 'nights' }
}

function dayOf(moment: Instant): Day {
  return moment.slice(0, 10)
}
