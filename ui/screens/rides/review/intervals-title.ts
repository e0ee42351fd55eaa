import { formatClock } from '#core/words/durations.ts'
import { countNoun } from '#core/words/numbers.ts'
import type { StepSummary } from '#platform/ride/analysis/step-summaries.ts'

/** `Intervals · 4 × 3:00 at 120%` where all are alike, else how many there are. */
export function intervalsTitle(work: readonly StepSummary[], ftpWatts: number): string {
  const [first] = work
  if (!first) return 'Intervals'
  const { seconds, targetWatts } = first
  const alike = work.every((step) => step.seconds === seconds && step.targetWatts === targetWatts)
  if (work.length > 1 && alike && targetWatts !== undefined && ftpWatts > 0) {
    const pct = Math.round((targetWatts / ftpWatts) * 100)
    return `Intervals · ${work.length} × ${formatClock(seconds)} at ${pct}%`
  }
  return `Intervals · ${countNoun(work.length, 'work interval', 'work intervals')}`
}
