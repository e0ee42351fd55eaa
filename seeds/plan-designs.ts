/** One rung of a family, at whatever length the plan has room for. */
export type Session = readonly [familyKey: string, rung: number]

/** The two key sessions of each loading week, in order; recovery and taper weeks follow from the template. */
export type PlanDesign = {
  readonly first: readonly Session[]
  readonly second: readonly Session[]
  /** Long rides with work of their own; without them the long ride is endurance that grows. */
  readonly long?: readonly Session[]
  /** In place of those above where the hard rungs don't fit the hour that a low-volume ride has. */
  readonly low?: Partial<Pick<PlanDesign, 'first' | 'second'>>
  /** Where a first session of the usual length would have no room for the work that makes it one. */
  readonly firstMinutes?: { readonly mid: number }
  /** The long ride is held, not grown: what a rider keeps between goals. */
  readonly isHeld?: true
  /** Sharp work kept short, for the two weeks before an event. */
  readonly taper?: readonly Session[]
}

const climb = (familyKey: string, from: number, to: number): Session[] =>
  Array.from({ length: to - from + 1 }, (_, step) => [familyKey, from + step])

export const planDesigns: Readonly<Record<string, PlanDesign>> = {
  'base/base': {
    first: [...climb('tempo', 1, 3), ...climb('sweet-spot', 1, 6)],
    second: [
      ...climb('endurance-rolling', 1, 3),
      ...climb('endurance-cadence', 1, 3),
      ...climb('tempo', 2, 4),
    ],
    low: {
      first: [
        ...climb('tempo', 1, 3),
        ...climb('sweet-spot', 1, 4),
        ['sweet-spot-low-cadence', 4],
        ['sweet-spot-bursts', 3],
      ],
      second: [
        ...climb('endurance-rolling', 1, 2),
        ...climb('endurance-cadence', 1, 3),
        ['endurance-rolling', 3],
        ...climb('tempo', 2, 4),
      ],
    },
  },
  'base/masters': {
    first: [...climb('tempo', 1, 2), ...climb('sweet-spot', 1, 6)],
    second: [
      ...climb('endurance-rolling', 1, 2),
      ...climb('endurance-cadence', 2, 3),
      ...climb('tempo', 1, 4),
    ],
    low: {
      first: [
        ...climb('tempo', 1, 2),
        ...climb('sweet-spot', 1, 4),
        ['sweet-spot-low-cadence', 4],
        ['sweet-spot-bursts', 3],
      ],
      second: [
        ...climb('endurance-rolling', 1, 2),
        ...climb('endurance-cadence', 2, 3),
        ['endurance-rolling', 3],
        ['tempo', 1],
        ...climb('tempo', 3, 4),
      ],
    },
  },
  'build/general': {
    first: [...climb('vo2-long', 1, 3), ...climb('vo2-30-15', 4, 6)],
    second: climb('threshold', 1, 6),
    low: { second: [...climb('threshold', 1, 5), ['threshold-surges', 4]] },
  },
  'build/sustained': {
    first: climb('vo2-long', 1, 6),
    second: [
      ['threshold', 2],
      ['over-unders', 1],
      ['threshold', 3],
      ['over-unders', 2],
      ['threshold', 5],
      ['over-unders', 3],
    ],
    low: {
      second: [
        ['over-unders', 1],
        ['threshold', 2],
        ['threshold', 3],
        ['threshold', 4],
        ['over-unders', 2],
        ['threshold', 5],
      ],
    },
  },
  'build/short': {
    first: climb('vo2-30-30', 2, 7),
    second: [
      ['anaerobic-1min', 2],
      ['threshold', 1],
      ['anaerobic-1min', 4],
      ['threshold', 3],
      ['anaerobic-1min', 5],
      ['threshold', 4],
    ],
    low: { first: [...climb('vo2-30-30', 2, 6), ['vo2-30-15', 6]] },
    firstMinutes: { mid: 90 },
  },
  'build/masters': {
    first: [...climb('vo2-long', 1, 2), ...climb('vo2-30-15', 3, 4), ...climb('vo2-long', 4, 5)],
    second: climb('threshold', 1, 6),
    low: { second: [...climb('threshold', 1, 5), ['threshold-surges', 4]] },
  },
  'specialty/climbing': {
    first: climb('climb-sim', 2, 6),
    second: climb('threshold', 3, 7),
    low: {
      first: [...climb('climb-sim', 2, 5), ['over-unders', 2]],
      second: [...climb('threshold', 3, 5), ...climb('threshold-surges', 3, 4)],
    },
    taper: [
      ['climb-sim', 2],
      ['threshold', 1],
      ['threshold-hard-start-short', 4],
    ],
  },
  'specialty/racing': {
    first: [
      ['microbursts', 3],
      ['attacks', 3],
      ['microbursts', 5],
      ['attacks', 5],
      ['attacks', 6],
    ],
    second: [
      ['over-unders', 1],
      ['crit-sim', 1],
      ['over-unders', 2],
      ['crit-sim', 3],
      ['over-unders', 3],
    ],
    low: {
      second: [
        ['over-unders', 1],
        ['crit-sim', 1],
        ['over-unders', 2],
        ['crit-sim', 3],
        ['threshold-surges', 4],
      ],
    },
    taper: [
      ['microbursts', 2],
      ['over-unders', 1],
      ['microbursts', 1],
    ],
  },
  'specialty/durability': {
    first: climb('sweet-spot-bursts', 2, 6),
    second: climb('tempo', 3, 7),
    long: climb('durability', 1, 5),
    low: {
      first: climb('sweet-spot-bursts', 1, 5),
      second: [
        ['tempo', 1],
        ['tempo', 3],
        ['tempo', 4],
        ['tempo', 2],
        ['sweet-spot', 1],
      ],
    },
    taper: [
      ['sweet-spot-bursts', 2],
      ['tempo', 1],
      ['threshold-short', 1],
    ],
  },
  'specialty/sharp': {
    first: [1, 2, 3].flatMap(() => [
      ['vo2-long', 3],
      ['vo2-30-15', 3],
    ]),
    second: Array.from({ length: 6 }, () => ['threshold', 3]),
    isHeld: true,
  },
}

/** Endurance long rides, each a little more than the one before. */
export const longRideLadder: readonly (readonly [...Session, minutes: number])[] = [
  ['endurance-steady', 1, 60],
  ['endurance-steady', 1, 75],
  ['endurance-rolling', 2, 75],
  ['endurance-steady', 1, 90],
  ['endurance-rolling', 2, 90],
  ['endurance-rolling', 3, 90],
  ['endurance-steady', 1, 105],
  ['endurance-rolling', 2, 105],
  ['endurance-steady', 1, 120],
  ['endurance-rolling', 2, 120],
  ['endurance-rolling', 3, 120],
  ['endurance-tempo', 3, 120],
  ['endurance-tempo', 4, 120],
  ['endurance-tempo', 5, 120],
  ['endurance-tempo', 6, 120],
]
