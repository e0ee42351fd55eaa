/*
 * Lays out the weeks of a plan: which ride falls on which day, and about how long it is. A
 * template with a fixed single week gets just that; for the others each week is first given a
 * kind, then each role of the volume is turned into a ride. A running count of loading weeks ties
 * it together, since it picks the key sessions, the step of the long ride and how far the recovery
 * weeks have grown. The result names sessions by family, rung and minutes and leaves it to the
 * caller to find real workouts for them.
 */
import type { PlanVolume } from '#core/contract/records/plan-records.ts'
import type { PlanTemplateVariant } from '#core/workouts/plan-templates.ts'
import { longRideLadder, type PlanDesign, planDesigns, type Session } from './plan-designs.ts'
import type { SpecialKey } from './special-workouts.ts'

/**
 * The kind decides the rides, their minutes and the words that describe the week.
 */
type WeekKind = 'loading' | 'recovery' | 'taper' | 'event'

/** What an item rides: a session of a family at about so many minutes, or one of the special workouts. */
export type DesignedRide =
  | { readonly session: Session; readonly minutes: number }
  | { readonly special: SpecialKey; readonly isOpener?: true }

export type WeekDesign = {
  readonly kind: WeekKind
  /** The week's place among the loading weeks of its block, and their number. */
  readonly step: number
  /**
   * Recovery, taper and event weeks are not counted: a block of three loading weeks and a recovery
   * week has 3.
   */
  readonly steps: number
  /** The loading weeks keep a level instead of building on each other. */
  readonly isHeld?: true
  readonly rides: readonly { readonly day: number; readonly ride: DesignedRide }[]
}

/** The roles of a week's rides in their order: hard and easy take turns, whatever weekdays a rider picks. */
const rolesOf = {
  low: ['first', 'second', 'long'],
  mid: ['first', 'easy', 'second', 'long'],
  high: ['first', 'easy', 'second', 'long', 'extra'],
} as const satisfies Readonly<Record<PlanVolume, readonly string[]>>
type Role = (typeof rolesOf)[PlanVolume][number]

/**
 * Matched with rolesOf by position, so both lists need the same length for a volume. Days count
 * from 0 for Monday: 1, 3 and 5 are Tuesday, Thursday and Saturday.
 */
const daysOf: Readonly<Record<PlanVolume, readonly number[]>> = {
  low: [1, 3, 5],
  mid: [1, 2, 3, 5],
  high: [1, 2, 3, 5, 6],
}
/**
 * Low and mid volume leave an extra day before the second session and end on Sunday; high volume
 * keeps the days above.
 */
const mastersDaysOf: Readonly<Record<PlanVolume, readonly number[]>> = {
  ...daysOf,
  low: [1, 4, 6],
  mid: [1, 2, 4, 6],
}

type Minutes = Readonly<Record<PlanVolume, number>>
/**
 * A zero stands where the length is never used: the volume lacks that role, the event week drops
 * it, or a special workout brings its own length.
 */
const minutesOf: Readonly<Record<WeekKind, Readonly<Record<Role, Minutes>>>> = {
  loading: {
    first: { low: 60, mid: 75, high: 90 },
    easy: { low: 0, mid: 75, high: 90 },
    second: { low: 60, mid: 75, high: 90 },
    long: { low: 90, mid: 105, high: 120 },
    extra: { low: 0, mid: 0, high: 105 },
  },
  recovery: {
    first: { low: 45, mid: 60, high: 90 },
    easy: { low: 0, mid: 60, high: 90 },
    second: { low: 45, mid: 45, high: 45 },
    long: { low: 60, mid: 90, high: 105 },
    extra: { low: 0, mid: 0, high: 75 },
  },
  taper: {
    first: { low: 45, mid: 60, high: 75 },
    easy: { low: 0, mid: 60, high: 90 },
    second: { low: 45, mid: 60, high: 75 },
    long: { low: 75, mid: 90, high: 105 },
    extra: { low: 0, mid: 0, high: 75 },
  },
  event: {
    first: { low: 45, mid: 60, high: 60 },
    easy: { low: 0, mid: 60, high: 60 },
    second: { low: 0, mid: 0, high: 0 },
    long: { low: 0, mid: 0, high: 0 },
    extra: { low: 0, mid: 0, high: 0 },
  },
}

export function planWeeks(variant: PlanTemplateVariant): readonly WeekDesign[] {
  const single = singleWeeks[variant.categoryKey]
  if (single) return [single]
  const general = planDesigns[variant.categoryKey]
  if (!general) throw new Error(`Plans of ${variant.categoryKey} have no design`)
  // Only the lists that the low variant names are replaced; the rest of the design still applies.
  const design = variant.volume === 'low' ? { ...general, ...general.low } : general
  // All kinds are settled before any week is built, because a week also needs to know the loading
  // weeks that follow it in its block.
  const kinds = Array.from({ length: variant.weeks }, (_, index) => weekKindOf(variant, index + 1))
  let loadingWeek = 0
  return kinds.map((kind, index) => {
    // With a cycle of 4, the sixth week has index 5 and place 1. Its block is weeks 5 to 8, and it
    // is step 2.
    const place = index % variant.cycle
    const block = kinds.slice(index - place, index - place + variant.cycle)
    const week = {
      kind,
      step: place + 1,
      steps: block.filter((other) => other === 'loading').length,
      ...(design.isHeld ? { isHeld: design.isHeld } : {}),
      rides: ridesOf(variant, design, kind, loadingWeek),
    }
    // Raised only after the rides are chosen, so a loading week uses its own index from 0, and a
    // recovery week sees how many loading weeks lie behind it.
    if (kind === 'loading') loadingWeek += 1
    return week
  })
}

/**
 * The taper is checked before the cycle, or the last week of 8 in a cycle of 4 would become a
 * recovery week instead of the event.
 */
function weekKindOf({ weeks, cycle, taper }: PlanTemplateVariant, week: number): WeekKind {
  if (taper && week === weeks) return 'event'
  if (taper && week === weeks - 1) return 'taper'
  return week % cycle === 0 ? 'recovery' : 'loading'
}

function ridesOf(variant: PlanTemplateVariant, design: PlanDesign, kind: WeekKind, loadingWeek: number) {
  const { volume, masters } = variant
  const days = (masters ? mastersDaysOf : daysOf)[volume]
  // the event takes the days of the long ride
  const roles = rolesOf[volume].filter((role) => kind !== 'event' || (role !== 'long' && role !== 'extra'))
  // The event drops roles from the end only, so the places of the others still fit their days.
  return roles.map((role, place) => ({
    day: days[place]!,
    ride: rideOf(variant, design, kind, loadingWeek, role),
  }))
}

function rideOf(
  variant: PlanTemplateVariant,
  design: PlanDesign,
  kind: WeekKind,
  loadingWeek: number,
  role: Role,
): DesignedRide {
  const { volume, taper, cycle } = variant
  // a plan that ends in a taper carries a little more before it
  const isFuller = taper && kind === 'loading' && (role === 'easy' || role === 'extra')
  // Counts finished blocks, as each has one week less of loading than the cycle is long. With a
  // cycle of 4, the first recovery week comes after 3 loading weeks and gets 1.
  const block = Math.floor(loadingWeek / (cycle - 1))
  // The first value that is defined wins, and the extra quarter of an hour applies only to the
  // table's own minutes.
  const minutes =
    lowRecoveryMinutes(variant, kind, role, block) ??
    (kind === 'loading' && role === 'first' && volume === 'mid' ? design.firstMinutes?.mid : undefined) ??
    minutesOf[kind][role][volume] + (isFuller ? 15 : 0)
  const endurance = (familyKey: string, rung = 1): DesignedRide => ({ session: [familyKey, rung], minutes })
  if (kind === 'event' && role === 'second') return { special: 'wakeUp', isOpener: true }
  if (role === 'easy' || role === 'extra') {
    // The two roles take opposite sides: in even weeks the easy ride is steady and the extra one
    // rolling, in odd weeks the reverse.
    const isSteady = (loadingWeek % 2 === 0) === (role === 'easy')
    return endurance(isSteady ? 'endurance-steady' : 'endurance-rolling')
  }
  if (kind === 'loading') {
    return role === 'long'
      ? longRide(variant, design, loadingWeek)
      : { session: design[role][loadingWeek]!, minutes }
  }
  if (kind === 'recovery') {
    // The rung rises with each finished block and stops at 3.
    if (role === 'first') return endurance('endurance-cadence', Math.min(block, 3))
    return endurance(role === 'second' ? 'recovery-spin' : 'endurance-steady')
  }
  if (role === 'long') return endurance('endurance-rolling', 2)
  // The taper list holds three sessions: two for the taper week and the last for the first ride of
  // the event week.
  const place = kind === 'event' ? 2 : role === 'first' ? 0 : 1
  return { session: design.taper![place]!, minutes }
}

/** A week of three rides rests by half, not by more: the further its plan has come, the longer it still rides. */
function lowRecoveryMinutes(
  { volume, phase }: PlanTemplateVariant,
  kind: WeekKind,
  role: Role,
  block: number,
): number | undefined {
  // Undefined hands the choice back to the minutes table.
  if (volume !== 'low' || kind !== 'recovery' || role === 'second') return undefined
  // Base plans start at 0 and reach 2 after three blocks, with long rides of 60, 75 and 75
  // minutes. Other phases start at 2, so their first recovery week already has 75.
  const grown = Math.min(2, block - 1 + (phase === 'base' ? 0 : 2))
  return role === 'long' ? [60, 75, 75][grown] : [45, 45, 60][grown]
}

/**
 * Places in longRideLadder, counted from 0: low volume begins with 75 steady minutes.
 */
const longRideStart: Readonly<Record<PlanVolume, number>> = { low: 1, mid: 4, high: 6 }

function longRide(
  { phase, volume }: PlanTemplateVariant,
  design: PlanDesign,
  loadingWeek: number,
): DesignedRide {
  const session = design.long?.[loadingWeek]
  if (session) {
    const weeksPerStep = volume === 'low' ? 3 : 2
    // At low volume this gives 90 minutes for three weeks, then 105. High volume starts at the cap
    // of 120 and stays there.
    const minutes = Math.min(
      120,
      minutesOf.loading.long[volume] + 15 * Math.floor(loadingWeek / weeksPerStep),
    )
    return { session, minutes }
  }
  const start = longRideStart[volume] + (phase === 'base' ? 0 : 2)
  // A held plan swaps between two neighbouring steps. A growing one climbs a step each loading
  // week and must not outrun the ladder: a high-volume base plan starts at 6 and has room for
  // nine.
  const step = start + (design.isHeld ? loadingWeek % 2 : loadingWeek)
  const [familyKey, rung, minutes] = longRideLadder[step]!
  return { session: [familyKey, rung], minutes }
}

/**
 * These weeks are returned as they stand, whatever the volume of the template. A step count of 1
 * also selects the wording for a plan of a single week.
 */
const singleWeeks: Readonly<Record<string, WeekDesign>> = {
  'base/coming-back': {
    kind: 'loading',
    step: 1,
    steps: 1,
    rides: [
      { day: 1, ride: { session: ['endurance-steady', 1], minutes: 45 } },
      { day: 3, ride: { session: ['endurance-cadence', 1], minutes: 45 } },
      { day: 5, ride: { session: ['tempo', 1], minutes: 45 } },
    ],
  },
  'base/getting-started': {
    kind: 'loading',
    step: 1,
    steps: 1,
    rides: [
      { day: 1, ride: { special: 'curtains' } },
      { day: 3, ride: { special: 'rooms' } },
      { day: 5, ride: { special: 'carpets' } },
    ],
  },
}
