import {
  maxShuffleCount,
  runZone,
  type ShuffleSettings,
  shuffleLimits,
  shuffleSpread,
  shuffleSteps,
} from '#core/workouts/editing/shuffle-steps.ts'
import { selectedRun, type WorkoutDraft } from '#core/workouts/editing/workout-draft.ts'

/** A run of steps that is being cut into random ones, always anew from the draft before. */
export interface RandomizerSession {
  readonly run: readonly number[]
  readonly base: WorkoutDraft
  readonly settings: RandomizerSettings
  readonly seed: number
  readonly lengthSeed: number
}
export type RandomizerSettings = Omit<ShuffleSettings, 'seed' | 'lengthSeed'>

const usualSpreadPct = 5
const fewestAtFirst = 4

export function openRandomizer(
  draft: WorkoutDraft,
  selection: readonly number[],
): RandomizerSession | undefined {
  const run = selectedRun(draft, selection)
  const highest = run ? maxShuffleCount(draft, run) : 0
  if (!run || highest < shuffleLimits.minCount) return undefined
  return {
    run,
    base: draft,
    settings: {
      count: Math.min(highest, Math.max(fewestAtFirst, 2 * run.length)),
      lengthSpread: 0.3,
      targetSpreadPct: Math.min(usualSpreadPct, shuffleSpread(draft, run) ?? usualSpreadPct),
      keepInZone: true,
    },
    ...reseeded(),
  }
}

/** Only another spread of the lengths draws them anew: all else changes as little as it can. */
export function changeRandomizer(
  session: RandomizerSession,
  settings: RandomizerSettings,
): RandomizerSession {
  const sameLengths = settings.lengthSpread === session.settings.lengthSpread
  return { ...session, settings, ...(sameLengths ? {} : { lengthSeed: randomSeed() }) }
}

export function reseeded(): Pick<RandomizerSession, 'seed' | 'lengthSeed'> {
  return { seed: randomSeed(), lengthSeed: randomSeed() }
}

export function randomSteps({ base, run, settings, seed, lengthSeed }: RandomizerSession) {
  return shuffleSteps(base, run, { ...settings, seed, lengthSeed })
}

/** What the panel says of the run. */
export function randomizerLimits({ base, run }: RandomizerSession) {
  return {
    highestCount: Math.max(shuffleLimits.minCount, maxShuffleCount(base, run)),
    zone: runZone(base, run),
    zoneSpreadPct: shuffleSpread(base, run),
  }
}

function randomSeed(): number {
  return crypto.getRandomValues(new Uint32Array(1))[0]!
}
