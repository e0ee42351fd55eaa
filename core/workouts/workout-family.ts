import type { EntityId } from '../base/ids.ts'

/** One block of a main set: hard work, the rest between efforts, or steady riding around the work. */
export type WorkoutBlock = {
  readonly role: 'work' | 'rest' | 'endurance'
  readonly seconds: number
  /** Percent of FTP. */
  readonly pct: number
  readonly cadenceRpm?: number
  readonly set?: number
  readonly rep?: number
  /** A heart rate to hold, in percent of the rider's maximum. */
  readonly heartPct?: number
  /** A block of endurance riding that wanders. */
  readonly rolling?: true
}

export type Range = readonly [low: number, high: number]

/** What the work blocks of a family keep to over all its rungs. */
type FamilyBounds = {
  readonly workPct: Range
  readonly workRest?: Range
  readonly cadence?: Range
}

/** More work for a workout with time left after its main set. */
export type ActOption = { readonly blocks: readonly WorkoutBlock[]; readonly prescription: string }
/** The options that fit into the seconds still free, best first. */
export type FamilyAct = (freeSeconds: number) => readonly ActOption[]

/**
 * One kind of workout, offered at a ladder of rungs, easiest first, and at a set of lengths.
 * `main`, `prescription` and `acts` take one of the family's own rungs: only the family knows what it holds.
 */
export type WorkoutFamily<Rung = unknown> = {
  readonly id: EntityId
  readonly key: string
  readonly name: string
  readonly summary: string
  readonly zoneIds: readonly EntityId[]
  readonly profileId: EntityId
  readonly warmup: 'sprint' | 'standard' | 'easy' | 'held' | 'openers' | 'short'
  readonly cooldown: 'standard' | 'easy' | 'held'
  /** Minutes, rising. Derived families choose by a length's place in this list. */
  readonly durations: readonly number[]
  /** Percent of FTP of the riding that fills a workout around its main set. */
  readonly fillPct: number
  /** The main set is plain riding that takes the time it is given. */
  readonly fill?: 'open'
  readonly bounds: FamilyBounds
  readonly progression?: 'work'
  /** The family's own key, then the works it rests on. */
  readonly sources: readonly string[]
  readonly rungs: readonly Rung[]
  /** The main set, or nothing when it can't be ridden in that many seconds. */
  main(rung: Rung, seconds: number, minutes: number): readonly WorkoutBlock[] | undefined
  prescription(rung: Rung, minutes: number): string
  acts?(rung: Rung, minutes: number): readonly FamilyAct[]
  /** The two families a merged one was made of. */
  readonly parts?: readonly [WorkoutFamily, WorkoutFamily]
}
