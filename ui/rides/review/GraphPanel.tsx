import { useCallback, useMemo, useRef, useState } from 'react'
import type { RideWithSamples } from '#core/contract/ride-records.ts'
import {
  heartRecoveryModel,
  pickRecoveryPoint,
  type RecoveryModel,
  type RecoveryPick,
  recoveryMarks,
} from '#platform/ride/analysis/heart-recovery.ts'
import { FreeRideGraph, PowerGraph } from '../../figures/index.ts'
import { LinkButton } from '../../kit/LinkButton.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'
import { RecoveryBands } from '../recovery/RecoveryBands.tsx'
import { RecoveryCards } from '../recovery/RecoveryCards.tsx'
import { RideShape } from '../shape/RideShape.tsx'
import { useMaxHeartRate } from '../use-max-heart-rate.ts'
import { freeGraphTitle } from './free-graph-title.ts'
import styles from './GraphPanel.module.css'
import { RideSamplesStatus } from './RideSamplesStatus.tsx'
import type { LoadedRide } from './use-ride-samples.ts'

interface GraphPanelProps {
  readonly ride: RideWithSamples
  readonly samples: LoadedRide
}

const titleId = 'ride-summary-graph'

/** The ride second by second, or its shape until the seconds are here. */
export function GraphPanel({ ride, samples }: GraphPanelProps) {
  const { steps = [], ftpWatts } = ride
  const isHere = samples.state.status === 'here'
  const freeTitle = useMemo(() => freeGraphTitle(ride, isHere), [ride, isHere])
  const heading = useRef<HTMLHeadingElement>(null)
  const recovery = useRecovery(ride, isHere)
  const followsWorkout = steps.length > 0
  if (!followsWorkout && !freeTitle) return null
  return (
    <>
      <Surface as="section" aria-labelledby={titleId} aria-busy={!isHere}>
        {followsWorkout ? (
          <VisuallyHidden>
            <h2 id={titleId} ref={heading} tabIndex={-1}>
              Your power and the workout’s targets · ridden at FTP {ftpWatts} W
            </h2>
          </VisuallyHidden>
        ) : (
          <h2 id={titleId} ref={heading} tabIndex={-1} className={styles.title}>
            {freeTitle}
          </h2>
        )}
        {!isHere ? (
          <RideShape ride={ride} />
        ) : followsWorkout ? (
          <WorkoutGraph ride={ride} recovery={recovery} />
        ) : (
          <FreeRideGraph samples={ride.samples} ftpWatts={ftpWatts} outdoor={ride.outdoor ?? false} />
        )}
        {isHere && <p className={styles.hint}>Press and hold to read a second</p>}
        <RideSamplesStatus samples={samples} heading={heading} />
      </Surface>
      {recovery?.isOpen && (
        <RecoveryCards
          model={recovery.model}
          recovery={recovery.picks.recovery}
          fatigue={recovery.picks.fatigue}
          onPick={recovery.pick}
        />
      )}
    </>
  )
}

function WorkoutGraph(props: { readonly ride: RideWithSamples; readonly recovery: Recovery | undefined }) {
  const { ride, recovery } = props
  const maxHeartRate = useMaxHeartRate()
  return (
    <PowerGraph
      steps={ride.steps ?? []}
      ftpWatts={ride.ftpWatts}
      samples={ride.samples}
      maxHeartRateBpm={maxHeartRate}
      legendAction={
        recovery && (
          <LinkButton aria-expanded={recovery.isOpen} onClick={recovery.toggle}>
            Fatigue and Recovery details
          </LinkButton>
        )
      }
      {...(recovery?.isOpen
        ? {
            inspection: {
              bands: (lane) => (
                <RecoveryBands {...lane} model={recovery.model} pick={recovery.picks[recovery.shown]} />
              ),
              onInspect: (second) => {
                const point = pickRecoveryPoint(recovery.model, second)
                if (point) recovery.pick(point)
              },
            },
          }
        : {})}
    />
  )
}

interface Recovery {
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
function useRecovery(ride: RideWithSamples, isHere: boolean): Recovery | undefined {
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
