import {
  flag,
  type Infer,
  list,
  nullable,
  number,
  oneOf,
  optional,
  partialMap,
  record,
  text,
  trimmedText,
  whole,
} from './fields.ts'

/** A workout in the rider's own words. */
export const WorkoutDescription = record({ text: trimmedText(500, 1) })
export type WorkoutDescription = Infer<typeof WorkoutDescription>

/** What the failure says when the server reads no more for today: screens have words for it. */
export const describeLimitReached = 'describe-limit-reached'

// In a reading, null means that the text does not say.
const said = nullable(number())

export const ReadingPart = record({
  /** The middle of a stated range. */
  seconds: said,
  /** Percent of FTP, the middle of a stated range; for a ramp or a run of steps, where it starts. */
  pct: said,
  /** For a ramp or a run of steps, where it ends. */
  toPct: said,
  pctLow: said,
  pctHigh: said,
  /** The intensity named in words when no percent is given. */
  named: nullable(
    oneOf(['recovery', 'endurance', 'tempo', 'sweet spot', 'threshold', 'vo2 max', 'anaerobic', 'sprint']),
  ),
  /** A power zone named by number when no percent is given; the higher of two. */
  zone: nullable(whole(1, 7)),
  /** Rises or falls smoothly. */
  ramp: flag,
})
export type ReadingPart = Infer<typeof ReadingPart>

export const ReadingSet = record({
  count: said,
  /** Each interval's whole length. */
  intervalSeconds: said,
  /** Ridden once at the start of each interval. */
  opening: list(ReadingPart, 20),
  /** One steady part, or one cycle of an alternation. */
  parts: list(ReadingPart, 50),
  /** How often the parts repeat inside one interval; null for once. */
  cycles: said,
  recoverySeconds: said,
  recoveryPct: said,
  steps: nullable(oneOf(['up', 'down', 'down then up', 'up then down'])),
  stepSeconds: said,
})
export type ReadingSet = Infer<typeof ReadingSet>

/** A set of efforts, or a group of blocks with `set` null. */
export const ReadingBlock = record({
  set: nullable(ReadingSet),
  get blocks() {
    return list(ReadingBlock, 20)
  },
  /** How many times the block is ridden in a row; null for once. */
  repeat: said,
  restBetweenSeconds: said,
  restAfterSeconds: said,
  /** The text calls a rest here long without giving its length. */
  longRest: flag,
})
export type ReadingBlock = Infer<typeof ReadingBlock>

export const WorkoutReading = record({
  totalMinutes: said,
  /** Between warm-up and cool-down, in riding order; empty when the text describes no structure. */
  blocks: list(ReadingBlock, 30),
  warmupSeconds: said,
  cooldownSeconds: said,
  /** The targets are heart rates rather than power. */
  heartRate: flag,
  /** What the text asks for that power targets cannot hold. */
  unbuilt: list(text(200), 10),
})
export type WorkoutReading = Infer<typeof WorkoutReading>

export const workoutKinds = [
  'endurance',
  'recovery',
  'tempo',
  'sweetspot',
  'threshold',
  'overunder',
  'vo2',
  'anaerobic',
  'microintervals',
  'sprint',
  'race',
  'mixed',
  'unclear',
] as const
export const WorkoutKind = oneOf(workoutKinds)
export type WorkoutKind = Infer<typeof WorkoutKind>

const share = number(0, 1)
export const DescribeVerdict = record({
  enough: optional(share),
  structure: share,
  kind: WorkoutKind,
  kinds: partialMap(workoutKinds, share),
})
export type DescribeVerdict = Infer<typeof DescribeVerdict>

export const DescribedWorkout = record({ spec: WorkoutReading, verdict: DescribeVerdict })
export type DescribedWorkout = Infer<typeof DescribedWorkout>
