import { clamp, medianOfValues } from '../../base/statistics.ts'
import { secondsOf } from '../../training/rides/seconds-of.ts'
import { stepPcts } from '../../training/workouts/workout-targets.ts'
import {
  type ComposedStep,
  easyPct,
  lowestPct,
  rampStep,
  rideable,
  steadyStep,
  topPct,
  weightedPct,
} from './composer-steps.ts'
import { hardPct } from './described-set.ts'
import { type FlatDescription, longestSeconds } from './flat-description.ts'

const quarterHour = 900
/** VO2 max and harder wants more of a warm-up. */
const vo2Pct = 106
const longEffortSeconds = 180

/** The seconds of each part: two easy ones, a look at the work, the rest before it, and the cool-down. */
type Parts = {
  readonly a: number
  readonly b: number
  readonly look: number
  readonly rest: number
  readonly cool: number
}
const usualParts: Parts = { a: 180, b: 180, look: 180, rest: 240, cool: 240 }

export function addWarmupCooldown(flat: FlatDescription, described: readonly ComposedStep[]): ComposedStep[] {
  const statedSeconds = flat.totalMinutes === null ? undefined : flat.totalMinutes * 60
  const frame = frameOf(flat, described)
  const steps = frame.isEasy ? stretched(flat, described, frame, statedSeconds) : described
  const stepSeconds = secondsOf(steps)
  const lengthWith = (parts: Parts) => stepSeconds + frame.seconds(parts)

  const shortest: Parts = { ...usualParts, ...Object.fromEntries(shrinkOrder(frame, stepSeconds)) }
  const total =
    statedSeconds === undefined && flat.warmupSeconds !== null
      ? lengthWith(usualParts)
      : totalSecondsOf(lengthWith(usualParts), lengthWith(shortest), statedSeconds)
  let parts = usualParts
  for (const [key, least] of shrinkOrder(frame, stepSeconds)) {
    const excess = lengthWith(parts) - total
    if (excess > 0) parts = { ...parts, [key]: Math.max(least, parts[key] - excess) }
  }
  const extraSeconds = Math.max(0, total - lengthWith(parts))
  return [...frame.warmup(parts, extraSeconds), ...steps, ...frame.cooldown(parts)].map(rideable)
}

/** As stated when it fits, else a full quarter of an hour, for which the warm-up grows or shrinks. */
function totalSecondsOf(usual: number, shortest: number, stated: number | undefined): number {
  if (stated !== undefined && shortest <= stated) return stated
  const roundedDown = Math.floor(usual / quarterHour) * quarterHour
  if (stated === undefined && roundedDown >= shortest) return roundedDown
  return Math.ceil(shortest / quarterHour) * quarterHour
}

type Frame = {
  readonly isEasy: boolean
  /** Parts may go below their usual least: nothing about the workout asks for a long start. */
  readonly mayHurry: boolean
  readonly lookMayShrink: boolean
  readonly warmup: (parts: Parts, extraSeconds: number) => ComposedStep[]
  readonly cooldown: (parts: Parts) => ComposedStep[]
  readonly seconds: (parts: Parts) => number
}

function frameOf(flat: FlatDescription, steps: readonly ComposedStep[]): Frame {
  const peak = Math.max(0, ...steps.map(topPct))
  const isEasy = peak < hardPct
  const isLongAndEasy = (step: ComposedStep | undefined) =>
    !isEasy && step !== undefined && topPct(step) < hardPct && step.seconds >= 600
  const [startsEasy, endsEasy] = [isLongAndEasy(steps[0]), isLongAndEasy(steps.at(-1))]
  const blocks = hardBlocks(steps)
  const top = Math.max(0, ...blocks.map(weightedPct))
  const typicalSeconds = blocks.length > 0 ? medianOfValues(blocks.map(secondsOf)) : Number.POSITIVE_INFINITY
  const hasLongEfforts = typicalSeconds >= longEffortSeconds
  const lastPct = steps.flatMap(stepPcts).at(-1) ?? easyPct

  const openers = (seconds: number, pct: number): ComposedStep[] => {
    if (hasLongEfforts) return [steadyStep(seconds, pct)]
    const effort = clamp(Math.round(typicalSeconds / 5) * 5, 20, 60)
    const [on, off] = [steadyStep(effort, pct), steadyStep(60, 50)]
    return [on, off, on, off, on]
  }
  const warmup = ({ a, b, look, rest }: Parts, extraSeconds: number): ComposedStep[] => {
    if (flat.warmupSeconds !== null) return [rampStep(flat.warmupSeconds + extraSeconds, 45, 60)]
    const extraA = Math.ceil(extraSeconds / 120) * 60
    const [first, second] = [a + extraA, b + extraSeconds - extraA]
    if (isEasy) return [steadyStep(first, 50), steadyStep(Math.max(60, second - 60), 60)]
    if (startsEasy) return [steadyStep(first - 30, 50), rampStep(second - 30, 50, 65)]
    const easing = [steadyStep(first, 50), steadyStep(second, 65)]
    if (top >= vo2Pct) {
      return [
        ...easing,
        steadyStep(120, 75),
        ...(hasLongEfforts ? [steadyStep(120, 95)] : []),
        ...openers(120, Math.min(peak, 115)),
        steadyStep(rest, easyPct),
      ]
    }
    const peakStep = steps.find((step) => topPct(step) === peak)
    const touch = peak >= vo2Pct && peakStep ? [steadyStep(Math.min(60, peakStep.seconds), peak)] : []
    return [...easing, ...openers(look, clamp(peak, 85, 96)), ...touch, steadyStep(rest, easyPct)]
  }
  const cooldown = ({ cool }: Parts): ComposedStep[] => {
    if (flat.cooldownSeconds !== null) return [rampStep(flat.cooldownSeconds, Math.min(55, lastPct), easyPct)]
    if (isEasy || endsEasy) return [rampStep(180, Math.min(65, lastPct), 35)]
    return [rampStep(cool, easyPct, 30)]
  }
  return {
    isEasy,
    mayHurry:
      !isEasy &&
      !startsEasy &&
      !endsEasy &&
      top < vo2Pct &&
      flat.warmupSeconds === null &&
      flat.cooldownSeconds === null,
    lookMayShrink: hasLongEfforts && top < vo2Pct,
    warmup,
    cooldown,
    seconds: (parts) => secondsOf(warmup(parts, 0)) + secondsOf(cooldown(parts)),
  }
}

/** Which part gives first, and how far; a short workout may hurry and goes round again. */
function shrinkOrder(
  { mayHurry, lookMayShrink }: Frame,
  stepSeconds: number,
): readonly (readonly [key: keyof Parts, least: number])[] {
  const look = (least: number) => (lookMayShrink ? ([['look', least]] as const) : [])
  return [
    ['rest', 180],
    ...look(120),
    ['cool', 120],
    ['b', 60],
    ['a', 60],
    ...(mayHurry && stepSeconds <= 4080 ? ([...look(60), ['cool', 60], ['rest', 120]] as const) : []),
    ...(mayHurry && stepSeconds <= 2400
      ? ([
          ['b', 30],
          ['a', 30],
        ] as const)
      : []),
  ]
}

/** An easy ride of one step takes the time there is; a range turns it into steps through the range. */
function stretched(
  flat: FlatDescription,
  steps: readonly ComposedStep[],
  frame: Frame,
  statedSeconds: number | undefined,
): readonly ComposedStep[] {
  const [step] = steps
  if (!step || steps.length > 1) return steps
  const around = frame.seconds(usualParts)
  const total = statedSeconds ?? Math.ceil((step.seconds + around) / quarterHour) * quarterHour
  const seconds = clamp(total - around, 300, longestSeconds)
  const part = flat.order.length === 1 ? flat.sets[0]?.parts[0] : undefined
  const { pctLow: low = null, pctHigh: high = null } = part ?? {}
  if (low === null || high === null) return [{ ...step, seconds }]
  const count = Math.max(2, Math.round(seconds / 600))
  const piece = Math.round(seconds / count)
  const targets = [low, high, Math.round((low + high) / 2)]
  return Array.from({ length: count }, (_, index) =>
    steadyStep(
      index < count - 1 ? piece : seconds - piece * (count - 1),
      targets[index % targets.length]!,
      step.group,
    ),
  )
}

function hardBlocks(steps: readonly ComposedStep[]): ComposedStep[][] {
  const blocks: ComposedStep[][] = []
  let isInBlock = false
  for (const step of steps) {
    const isHard = lowestPct(step) >= hardPct
    if (isHard && isInBlock) blocks.at(-1)?.push(step)
    else if (isHard) blocks.push([step])
    isInBlock = isHard
  }
  return blocks
}
