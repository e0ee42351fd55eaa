import { useCallback, useMemo, useState } from 'react'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import {
  heartRecoveryModel,
  type RecoveryModel,
  type RecoveryPick,
  recoveryMarks,
} from '#platform/ride/analysis/heart-recovery.ts'

/** The comparison of a ride's sets, and what of it the rider looks at. */
export interface Recovery {
  readonly model: RecoveryModel
  readonly isOpen: boolean
  readonly toggle: () => void
  readonly picks: Picks
  /** The kind that was picked last, which the graph shows. */
  readonly shown: RecoveryPick['kind']
  readonly pick: (pick: RecoveryPick) => void
}

type Picks = Readonly<Record<RecoveryPick['kind'], RecoveryPick>>

/** Nothing for a ride whose heart rate can't be compared set by set. */
export function useRecovery(ride: RideWithSamples, isHere: boolean): Recovery | undefined {
  const { steps, samples, test, workoutName } = ride
  const model = useMemo(
    () => (steps && !test && isHere ? heartRecoveryModel(steps, samples, workoutName) : undefined),
    [steps, samples, test, workoutName, isHere],
  )
  const [isOpen, setOpen] = useState(false)
  const [picked, setPicked] = useState<Partial<Picks>>({})
  const [shown, setShown] = useState<RecoveryPick['kind']>('recovery')
  const pick = useCallback((next: RecoveryPick) => {
    setShown(next.kind)
    setPicked((before) => (isSamePick(before[next.kind], next) ? before : { ...before, [next.kind]: next }))
  }, [])
  if (!model) return undefined
  return {
    model,
    isOpen,
    toggle: () => setOpen((open) => !open),
    picks: { ...firstPicks(model), ...picked },
    shown,
    pick,
  }
}

function firstPicks(model: RecoveryModel): Picks {
  const set = model.sets.length > 1 ? 1 : 0
  const { start, end } = model.sets[set]!
  return {
    recovery: { kind: 'recovery', set: 0, seconds: recoveryMarks(model, 0)[0] ?? 0 },
    fatigue: { kind: 'fatigue', set, seconds: end - start },
  }
}

function isSamePick(one: RecoveryPick | undefined, other: RecoveryPick): boolean {
  return one?.set === other.set && one.seconds === other.seconds
}
