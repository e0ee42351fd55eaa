import { clamp } from '../base/statistics.ts'
import { makeBlock } from './family-blocks.ts'
import { seededRandom } from './seeded-random.ts'
import type { WorkoutBlock } from './workout-family.ts'

export type RollingRung = readonly [
  lowPct: number,
  highPct: number,
  lift: readonly [everyMinutes: number, pct: number] | undefined,
]

// a length that stands twice comes twice as often
const blockLengths = [30, 60, 60, 90, 120, 120, 150, 180, 240]
const lastLiftSeconds = 300

/** Endurance riding that wanders inside a band, with a short lift now and then: the same for a rung and a length. */
export function rollingEndurance(
  [lowPct, highPct, lift]: RollingRung,
  seconds: number,
  minutes: number,
): WorkoutBlock[] {
  const random = seededRandom(minutes * 7919 + lowPct * 104_729 + highPct)
  const between = (low: number, high: number) => low + Math.round(random() * (high - low))
  const middlePct = Math.round((lowPct + highPct) / 2)

  const blocks: WorkoutBlock[] = []
  let level = between(lowPct + 3, middlePct)
  let left = seconds
  let lifts = 0
  let untilLift = lift ? between(lift[0] * 30, lift[0] * 60) : Number.POSITIVE_INFINITY
  while (left > 0) {
    if (lift && untilLift <= 0 && left > lastLiftSeconds) {
      const liftSeconds = lifts % 2 === 0 ? 30 : 60
      blocks.push(makeBlock('work', liftSeconds, lift[1], { rolling: true }))
      lifts += 1
      left -= liftSeconds
      untilLift = between(lift[0] * 45, lift[0] * 75)
      continue
    }
    const length = Math.min(left, blockLengths[Math.floor(random() * blockLengths.length)]!)
    const drift = between(-4, 4) + Math.round((middlePct - level) / 4)
    level = clamp(level + drift, lowPct + 3, highPct - 3)
    blocks.push(
      makeBlock('endurance', length, clamp(level + between(-3, 3), lowPct, highPct), { rolling: true }),
    )
    left -= length
    untilLift -= length
  }
  return blocks
}
