/*
 * Keeps the tree of plan categories as a flat table and reads it by key. A top category has no
 * parent key, and a child names its parent through parentKey, so a path is found by following
 * those keys upward. The names along that path are what a plan shows as its category.
 */
import type { PlanPhase } from '../contract/records/plan-records.ts'

export type PlanCategoryEntry = {
  /** A child's key is its parent's, a slash and a word of its own. */
  readonly key: string
  /**
   * A child repeats the phase of its parent; nothing here derives or checks it.
   */
  readonly phase: PlanPhase
  /**
   * Not unique: "base" and "base/base" are both named "Base", so entries have to be looked up by
   * key.
   */
  readonly name: string
  /**
   * Only top categories go without one. It must be the key of another entry, and following it
   * upward must end at a top category.
   */
  readonly parentKey?: string
  readonly summary: string
}

/**
 * Lookups go by key, so the order does not affect them: the last two entries belong to base
 * although they stand after the specialty ones. Keys must stay unique, because a search stops at
 * the first match.
 */
export const planCategoryTable: readonly PlanCategoryEntry[] = [
  {
    key: 'base',
    phase: 'base',
    name: 'Base',
    summary: 'Aerobic volume first: the endurance everything later is built on.',
  },
  {
    key: 'base/base',
    phase: 'base',
    name: 'Base',
    parentKey: 'base',
    summary:
      'Mostly endurance, with one sweet spot or tempo session that grows to two, and a long ride that grows every week.',
  },
  {
    key: 'base/masters',
    phase: 'base',
    name: 'Masters base',
    parentKey: 'base',
    summary:
      'The same base for riders who recover more slowly: two loading weeks to a recovery week and days between the harder sessions.',
  },
  {
    key: 'build',
    phase: 'build',
    name: 'Build',
    summary: 'Intensity on top of a base: VO2 max and threshold work that gets a little harder each week.',
  },
  {
    key: 'build/general',
    phase: 'build',
    name: 'General build',
    parentKey: 'build',
    summary:
      'One VO2 max and one threshold session a week, with long and short VO2 work taking turns across the two blocks.',
  },
  {
    key: 'build/sustained',
    phase: 'build',
    name: 'Sustained power',
    parentKey: 'build',
    summary: 'Threshold and over-unders with one long-interval VO2 max day, for climbs and time trials.',
  },
  {
    key: 'build/short',
    phase: 'build',
    name: 'Short power',
    parentKey: 'build',
    summary: 'Short-interval VO2 max and anaerobic repeats on a threshold base, for racing.',
  },
  {
    key: 'build/masters',
    phase: 'build',
    name: 'Masters build',
    parentKey: 'build',
    summary: 'A general build with one VO2 max day a week and two loading weeks to a recovery week.',
  },
  {
    key: 'specialty',
    phase: 'specialty',
    name: 'Specialty',
    summary: 'Work shaped like the event, ending in a taper.',
  },
  {
    key: 'specialty/climbing',
    phase: 'specialty',
    name: 'Climbing and time trial',
    parentKey: 'specialty',
    summary:
      'Long threshold efforts up to an hour, hard-start threshold and climbing simulations, then a two-week taper.',
  },
  {
    key: 'specialty/racing',
    phase: 'specialty',
    name: 'Road race and criterium',
    parentKey: 'specialty',
    summary: 'Attacks, microbursts, criterium simulation and over-unders, then a two-week taper.',
  },
  {
    key: 'specialty/durability',
    phase: 'specialty',
    name: 'Fondo and gravel',
    parentKey: 'specialty',
    summary:
      'Durability: long rides with late efforts, tempo and sweet spot with bursts, then a two-week taper.',
  },
  {
    key: 'specialty/sharp',
    phase: 'specialty',
    name: 'Keep it sharp',
    parentKey: 'specialty',
    summary:
      'No event: one threshold and one VO2 max day held at one level, for riders between goals or in season.',
  },
  {
    key: 'base/coming-back',
    phase: 'base',
    name: 'Coming back',
    parentKey: 'base',
    summary:
      'One week for a rider back from a break: three easy-to-moderate rides at the low end of the range, before any plan.',
  },
  {
    key: 'base/getting-started',
    phase: 'base',
    name: 'Getting started',
    parentKey: 'base',
    summary:
      'One week for a rider new to structured training: three endurance rides with a few short openers, so the trainer is familiar before anything hard.',
  },
]

export function planCategoryByKey(key: string): PlanCategoryEntry | undefined {
  // Searches the table from the start and gives undefined for a key that it does not hold.
  return planCategoryTable.find((category) => category.key === key)
}

/** The names from the top one down, as plans tell their category. */
export function planCategoryPath(key: string): readonly string[] {
  const category = planCategoryByKey(key)
  // An unknown key gives an empty path instead of an error, which also ends the climb at a parent
  // that is not in the table.
  if (!category) return []
  // The parent's path comes first, then the category's own name: "build/short" asks for "build",
  // gets "Build" and returns "Build", "Short power". The climb follows parentKey and does not cut
  // the key at its slash.
  return [...(category.parentKey ? planCategoryPath(category.parentKey) : []), category.name]
}
