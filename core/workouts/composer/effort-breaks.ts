import { secondsOf } from '../../training/rides/seconds-of.ts'
import { type ComposedStep, lowestPct, meanPct, steadyStep, weightedPct } from './composer-steps.ts'
import { hardPct } from './described-set.ts'

/** How long a stretch without a break may last, by its weighted percent. */
const stretchLimits = [
  { above: 110, seconds: 120 },
  { above: 105, seconds: 180 },
  { above: 100, seconds: 300 },
  { above: Number.NEGATIVE_INFINITY, seconds: 600 },
]
const shortestPieceSeconds = 30
const breakSeconds = 60
const breakPct = 60

/** Puts an easy minute wherever hard riding goes on for too long. */
export function addEffortBreaks(steps: readonly ComposedStep[]): ComposedStep[] {
  const broken: ComposedStep[] = []
  let stretch: ComposedStep[] = []
  for (const step of steps) {
    if (lowestPct(step) < hardPct) {
      broken.push(step)
      stretch = []
      continue
    }
    let left = step.seconds
    while (left > 0) {
      const rest = { ...step, seconds: left }
      const weighted = weightedPct([...stretch, steadyStep(left, meanPct(step))])
      const room = stretchLimits.find((row) => weighted > row.above)!.seconds - secondsOf(stretch)
      if (left <= room) {
        broken.push(rest)
        stretch.push(rest)
        break
      }
      if (room >= shortestPieceSeconds) {
        broken.push({ ...step, seconds: room })
        left -= room
      }
      broken.push(steadyStep(breakSeconds, breakPct, { id: step.group?.id ?? 'breaks', part: 'break' }))
      stretch = []
    }
  }
  return broken
}
