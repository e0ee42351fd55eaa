import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { heartStepBounds } from '#core/training/heart/heart-step-setup.ts'
import { stepPeakPct } from '#core/training/workouts/workout-targets.ts'
import { type PowerZoneNumber, zoneOfPct } from '#core/training/zones.ts'

/** One step as drawn: seconds across, and heights from 0 at the bottom to 100 at the top. */
export interface ProfileShape {
  /** The step's index in the workout. */
  readonly key: number
  readonly kind: 'rect' | 'ramp' | 'free'
  readonly x: number
  readonly width: number
  readonly left: number
  readonly right: number
  readonly zone: PowerZoneNumber
  /** The power band of a heart-rate step, in heights and in percent of FTP. */
  readonly held?: {
    readonly floor: number
    readonly ceiling: number
    readonly floorPct: number
    readonly ceilingPct: number
  }
}

interface ProfileShapes {
  readonly shapes: readonly ProfileShape[]
  readonly duration: number
  readonly ftpY: number
  /** The highest target, 0 without any. */
  readonly maxPct: number
  /** The percentage of FTP at the top of the drawing. */
  readonly scalePct: number
}

const lowestScalePct = 110
/** As high as a free step is drawn: it has no target. */
export const freeHeightPct = 55

export function profileShapes(
  steps: readonly WorkoutStep[],
  { headroomPct = 0 }: { readonly headroomPct?: number } = {},
): ProfileShapes {
  const maxPct = Math.max(0, ...steps.map((step) => stepPeakPct(step) ?? 0))
  const top = Math.max(maxPct, ...steps.map(ceilingPctOf))
  const scalePct =
    headroomPct > 0 ? Math.max(100, top) * (1 + headroomPct / 100) : Math.max(lowestScalePct, top)
  const height = (pct: number) => (Math.max(0, pct) / scalePct) * 100
  const shapes: ProfileShape[] = []
  let x = 0
  steps.forEach((step, key) => {
    if (!(step.seconds > 0)) return
    shapes.push({ key, x, width: step.seconds, ...outlineOf(step, height) })
    x += step.seconds
  })
  return { shapes, duration: x, ftpY: 100 - height(100), maxPct, scalePct }
}

function outlineOf(
  step: WorkoutStep,
  height: (pct: number) => number,
): Omit<ProfileShape, 'key' | 'x' | 'width'> {
  const level = (pct: number) => ({
    kind: 'rect' as const,
    left: height(pct),
    right: height(pct),
    zone: zoneOfPct(pct),
  })
  switch (step.kind) {
    case 'steady':
      return level(step.pct)
    case 'ramp':
      return {
        kind: 'ramp',
        left: height(step.fromPct),
        right: height(step.toPct),
        zone: zoneOfPct((step.fromPct + step.toPct) / 2),
      }
    case 'heart': {
      const bounds = heartStepBounds(step)
      const held = { floor: height(bounds.floorPct), ceiling: height(bounds.ceilingPct), ...bounds }
      return { ...level(step.planPct), held }
    }
    case 'free':
      return { kind: 'free', left: height(freeHeightPct), right: height(freeHeightPct), zone: 1 }
  }
}

function ceilingPctOf(step: WorkoutStep): number {
  return step.kind === 'heart' ? heartStepBounds(step).ceilingPct : 0
}
