/*
 * Puts together the ordered list of workout families and answers lookups by key and by id.
 * Families come from four modules; some go in unchanged, others first pass through splitRungs or
 * mergeFamilies. The list is built once, when the module loads, and the ids and both maps are
 * derived from it, so a family left out of the list is unknown to every lookup.
 */
import type { EntityId } from '../base/ids.ts'
import { mergeFamilies, splitRungs } from './derived-families.ts'
import {
  durability,
  enduranceCadence,
  enduranceHeld,
  enduranceRolling,
  enduranceSteady,
  enduranceTempo,
  recoverySpin,
  sweetSpot,
  sweetSpotBursts,
  sweetSpotLowCadence,
  tempo,
} from './endurance-families.ts'
import {
  anaerobicOneMinute,
  anaerobicTwentyTen,
  anaerobicTwoMinutes,
  attacks,
  critSim,
  microbursts,
  mixed,
  sprints,
} from './race-families.ts'
import {
  climbSim,
  overUnders,
  overUndersShort,
  threshold,
  thresholdHardStart,
  thresholdHardStartShort,
  thresholdShort,
  thresholdSteps,
  thresholdStepsShort,
  thresholdSurges,
  thresholdSurgesShort,
} from './threshold-families.ts'
import {
  pyramid,
  vo2FastStart,
  vo2FortyTwenty,
  vo2Ladder,
  vo2Long,
  vo2ThirtyFifteen,
  vo2ThirtyThirty,
} from './vo2-families.ts'
import type { WorkoutFamily } from './workout-family.ts'

/**
 * A merged entry takes its id, key and profile from one of its families and gets a name and
 * summary of its own. It answers only to that key: "threshold-hard-start" finds nothing.
 */
export const familyCatalog: readonly WorkoutFamily[] = [
  recoverySpin,
  enduranceSteady,
  enduranceHeld,
  enduranceRolling,
  enduranceCadence,
  enduranceTempo,
  durability,
  tempo,
  sweetSpot,
  splitRungs(sweetSpotBursts, [4]),
  sweetSpotLowCadence,
  mergeFamilies(
    {
      ...headOf(threshold),
      name: 'Threshold',
      summary: 'Efforts at threshold, the power you can hold for most of an hour; some open hard.',
    },
    threshold,
    thresholdHardStart,
  ),
  splitRungs(overUnders, [2, 4]),
  splitRungs(thresholdSteps, [4]),
  thresholdSurges,
  thresholdShort,
  overUndersShort,
  thresholdHardStartShort,
  thresholdSurgesShort,
  thresholdStepsShort,
  vo2Long,
  mergeFamilies(
    {
      ...headOf(vo2ThirtyThirty),
      name: 'VO2 30/30s and 40/20s',
      summary:
        'Short on-offs that keep the heart rate from settling: thirty on, thirty off, or forty and twenty.',
    },
    vo2ThirtyThirty,
    vo2FortyTwenty,
  ),
  vo2ThirtyFifteen,
  vo2FastStart,
  mergeFamilies(
    {
      ...headOf(vo2Ladder),
      name: 'VO2 ladders and pyramids',
      summary: 'VO2 max in steps of changing length: down a ladder, or up and back down a pyramid.',
    },
    splitRungs(vo2Ladder, [2, 4]),
    splitRungs(pyramid, [3]),
  ),
  anaerobicOneMinute,
  splitRungs(anaerobicTwoMinutes, [3, 7]),
  microbursts,
  anaerobicTwentyTen,
  sprints,
  attacks,
  critSim,
  climbSim,
  mixed,
]

export const familyIds: readonly EntityId[] = familyCatalog.map((family) => family.id)

/**
 * Keys and ids must be unique, since a map keeps only the last of two equal ones.
 */
const familiesByKey = new Map(familyCatalog.map((family) => [family.key, family]))
const familiesById = new Map(familyCatalog.map((family) => [family.id, family]))

export function familyByKey(key: string): WorkoutFamily | undefined {
  return familiesByKey.get(key)
}

export function familyById(id: string): WorkoutFamily | undefined {
  return familiesById.get(id)
}

/**
 * Accepts any value, so stored or received data can be tested directly; what is not a string is
 * refused before the lookup.
 */
export function isFamilyId(id: unknown): id is EntityId {
  return typeof id === 'string' && familiesById.has(id)
}

/**
 * Has to stay a function declaration: the catalog above calls it while the module is still
 * loading, when a const defined here could not be read yet.
 */
function headOf({ id, key, profileId }: WorkoutFamily) {
  return { id, key, profileId }
}
