import type { WorkoutStep } from '../contract/records/workout-records.ts'
import { stepPeakPct } from '../training/workouts/workout-targets.ts'
import { zoneOfPct } from '../training/zones.ts'

/** A step that never asks for more than endurance riding does. */
export function isEasyStep(step: WorkoutStep): boolean {
  return zoneOfPct(stepPeakPct(step) ?? 0) <= 2
}
