import { roundTo } from '#core/base/statistics.ts'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { secondsOf } from '#core/training/rides/seconds-of.ts'
import { stepPcts, wattsOfPct } from '#core/training/workouts/workout-targets.ts'
import { formatClock } from '#core/words/durations.ts'
import {
  allowedIntensityShift,
  allowedRampEndShift,
  type RampEnd,
  shiftIntensityBy,
  shiftRampEndBy,
  stepEndPct,
  stepPowerPct,
} from '#core/workouts/editing/draft-intensity.ts'
import { snapSeconds } from '#core/workouts/editing/draft-lengths.ts'
import { editorLimits } from '#core/workouts/editing/editor-limits.ts'
import { type LockedSeconds, resizeSelectedLocked } from '#core/workouts/editing/locked-length.ts'
import { draftSeconds, type WorkoutDraft } from '#core/workouts/editing/workout-draft.ts'
import { limitWords } from '../step-words.ts'

/** Where a drag began: all that it changes is worked out from there. */
export interface DragBase {
  readonly draft: WorkoutDraft
  readonly selection: readonly number[]
  /** The step that was taken hold of. */
  readonly index: number
}

export interface DragChange {
  readonly draft: WorkoutDraft
  readonly readout: string
  /** What stopped the change. */
  readonly limit?: string
  readonly offsetSeconds?: number
}

const snapPct = 2

/** Raises or lowers the targets of the selection; `delta` is in percent of FTP. */
export function dragTarget(
  { draft, selection, index }: DragBase,
  delta: number,
  ftpWatts: number,
): DragChange {
  const step = draft.steps[index]!
  const wanted = snapToNeighbourTarget(draft.steps, selection, stepPowerPct(step) ?? 0, delta)
  const allowed = allowedIntensityShift(draft, selection, wanted)
  const changed = shiftIntensityBy(draft, selection, allowed)
  const isHeldBack = selection.some((selected) => {
    const { kind, planPct } = { planPct: 0, ...changed.steps[selected]! }
    return kind === 'heart' && planPct >= editorLimits.planPct.max
  })
  const highest = isHeldBack ? limitWords.highestHeld : limitWords.highest
  return {
    draft: changed,
    readout: targetReadout(stepPowerPct(changed.steps[index]!) ?? 0, ftpWatts),
    ...limitOf(wanted, allowed, highest),
  }
}

/** Tilts the selection into ramps, or levels them. */
export function dragRampEnd(
  { draft, selection, index }: DragBase,
  end: RampEnd,
  delta: number,
  ftpWatts: number,
): DragChange {
  const pct = stepEndPct(draft.steps[index]!, end)
  const wanted = snapToNeighbourTarget(draft.steps, selection, pct, delta)
  const allowed = allowedRampEndShift(draft, selection, end, wanted)
  const changed = shiftRampEndBy(draft, selection, end, allowed)
  return {
    draft: changed,
    readout: targetReadout(stepEndPct(changed.steps[index]!, end), ftpWatts),
    ...limitOf(wanted, allowed, limitWords.highest),
  }
}

/** Makes every selected step longer by `seconds`; the left side leaves the end of the step where it is. */
export function dragLength(
  { draft, selection, index }: DragBase,
  side: 'left' | 'right',
  seconds: number,
  locked: LockedSeconds,
): DragChange {
  const wanted = snapSeconds(seconds)
  const { draft: changed, allowed, held } = resizeSelectedLocked(draft, selection, wanted, locked)
  const endOf = ({ steps }: WorkoutDraft) => secondsOf(steps.slice(0, index + 1))
  return {
    draft: changed,
    readout: formatClock(changed.steps[index]!.seconds),
    ...(allowed === wanted ? {} : lengthLimit(changed, wanted, held)),
    ...(side === 'left' ? { offsetSeconds: endOf(draft) - endOf(changed) } : {}),
  }
}

/** The change that brings a target level with another step that it comes near to. */
function snapToNeighbourTarget(
  steps: readonly WorkoutStep[],
  dragged: readonly number[],
  pct: number,
  delta: number,
): number {
  const change = Math.round(delta)
  const moving = new Set(dragged)
  let nearest: number | undefined
  for (const [index, step] of steps.entries()) {
    if (moving.has(index)) continue
    for (const target of stepPcts(step)) {
      const distance = Math.abs(target - pct - change)
      if (distance > snapPct) continue
      if (nearest === undefined || distance < Math.abs(nearest - pct - change)) nearest = target
    }
  }
  return nearest === undefined ? change : roundTo(nearest - pct, 2)
}

function targetReadout(pct: number, ftpWatts: number): string {
  return `${Math.round(pct)}% · ${wattsOfPct(pct, ftpWatts)} W`
}

function limitOf(wanted: number, allowed: number, highest: string): Pick<DragChange, 'limit'> {
  if (Math.abs(allowed) >= Math.abs(wanted)) return {}
  return { limit: wanted > 0 ? highest : limitWords.lowest }
}

function lengthLimit(changed: WorkoutDraft, wanted: number, held: boolean): Pick<DragChange, 'limit'> {
  const { maxTotalSeconds, secondsSnap } = editorLimits
  if (held) return { limit: limitWords.locked }
  if (wanted < 0) return { limit: limitWords.shortest }
  return draftSeconds(changed) + secondsSnap > maxTotalSeconds ? { limit: limitWords.longest } : {}
}
