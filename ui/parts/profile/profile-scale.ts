import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { profileShapes } from './profile-shapes.ts'
import type { RiddenPower } from './ridden-power.ts'

/** A sprint may rise this far before it flattens the rest of the ride. */
const highestRiddenPct = 250

/** The percentage of FTP at the top of a drawing of the plan, the ride or both. */
export function profileScale(steps: readonly WorkoutStep[], ridden?: RiddenPower): number {
  const { scalePct } = profileShapes(steps)
  if (!ridden || !(ridden.ftp > 0)) return scalePct
  const peak = ridden.watts.reduce<number>((highest, watts) => Math.max(highest, watts ?? 0), 0)
  return Math.max(scalePct, Math.min(highestRiddenPct, (peak / ridden.ftp) * 100))
}
