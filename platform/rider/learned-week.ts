import type { Day, Instant } from '#core/base/days.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { BehaviourEstimate, WeekProfile } from '#core/contract/records/estimate-records.ts'
import type { RideHistoryEntry, SleepTimes } from '#core/contract/records/ride-views.ts'
import { evidenceHashOf, readingKeyOf } from '#core/schedule/rhythm/reading-digests.ts'
import { judgeRhythm } from '#core/schedule/rhythm/rhythm-judge.ts'
import { rhythmStages } from '#core/schedule/rhythm/rhythm-stages.ts'
import { type RhythmSummary, summariseRhythm } from '#core/schedule/rhythm/rhythm-summary.ts'
import { wakeOffsetOf } from '#core/schedule/rhythm/wake-offset.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import { type KeptWeek, weekQuestions } from '#core/schedule/rhythm/week-questions.ts'
import { type WeekdayReading, weekdayReadings } from '#core/schedule/rhythm/weekday-reading.ts'
import { latestBy } from '#core/training/rides/latest-by.ts'
import type { WeekAccess } from '../account-access.ts'

/** What the rides and nights say about the rider's week, before the week itself comes in. */
export interface LearnedWeek {
  readonly summary: RhythmSummary
  readonly evidenceHash: string
  readonly judged: WeekProfile
  /** The server's reading, which knows more than the rides. */
  readonly estimate?: BehaviourEstimate
  /** It was made from the same rides. */
  readonly isEstimateCurrent: boolean
}

/** The readers of the server whose estimates are taken. */
const estimateJudges = ['jev', 'claude-haiku-5-5'] as const

export async function learnWeek(
  evidence: {
    readonly rides: readonly RideHistoryEntry[]
    readonly nights: SleepTimes['nights']
    readonly dayOf: (moment: Instant) => Day
    readonly today: Day
  },
  estimateOf: WeekAccess['estimate'],
): Promise<LearnedWeek> {
  const summary = summariseRhythm(evidence.rides, evidence.nights, evidence.dayOf, evidence.today)
  const judged = judgeRhythm(summary)
  const [evidenceHash, readingKey, ...estimates] = await Promise.all([
    evidenceHashOf(summary),
    readingKeyOf(judged, summary),
    ...estimateJudges.map((judge) => estimateOf('week', judge)),
  ])
  const estimate = latestBy(
    estimates.flatMap((found) => found ?? []),
    (found) => found.createdAt,
  )
  return {
    summary,
    evidenceHash,
    judged,
    ...(estimate ? { estimate } : {}),
    isEstimateCurrent: estimate?.readingKey === readingKey,
  }
}

/** What to show and to ask about the rider's week. */
interface WeekReading {
  readonly readings: readonly WeekdayReading[]
  readonly proposals: readonly WeekQuestion[]
  readonly wakeOffsetMinutes: number | undefined
}

export function readWeek(
  { summary, evidenceHash, judged, estimate, isEstimateCurrent }: LearnedWeek,
  rider: { readonly week: readonly WeekSlot[]; readonly kept: readonly KeptWeek[]; readonly nowMs: number },
): WeekReading {
  const profile = estimate?.profile ?? judged
  const readings = weekdayReadings(profile, summary)
  return {
    readings,
    proposals: weekQuestions({
      ...rider,
      readings,
      summary,
      profile,
      ...(isEstimateCurrent ? { compareWith: judged } : {}),
      stages: estimate ? stagesOf(estimate) : rhythmStages,
      model: estimate?.model,
      evidenceHash,
    }),
    wakeOffsetMinutes: wakeOffsetOf(rider.week, readings),
  }
}

function stagesOf({ segmenter, summariser, judge, policy, writer }: BehaviourEstimate) {
  return { segmenter, summariser, judge, policy, writer }
}
