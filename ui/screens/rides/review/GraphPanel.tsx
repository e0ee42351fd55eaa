import { useMemo } from 'react'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import { pickRecoveryPoint } from '#platform/ride/analysis/heart-recovery.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { FreeRideGraph, PowerGraph } from '../../../parts/figures/index.ts'
import { useMaxHeartRate } from '../../../parts/services/use-max-heart-rate.ts'
import { RecoveryBands } from '../recovery/RecoveryBands.tsx'
import { RecoveryCards } from '../recovery/RecoveryCards.tsx'
import { type Recovery, useRecovery } from '../recovery/use-recovery.ts'
import { RideShape } from '../shape/RideShape.tsx'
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
  const recovery = useRecovery(ride, isHere)
  const followsWorkout = steps.length > 0
  if (!followsWorkout && !freeTitle) return null
  return (
    <>
      <Surface as="section" aria-labelledby={titleId} aria-busy={!isHere}>
        {followsWorkout ? (
          <VisuallyHidden>
            <h2 id={titleId}>Your power and the workout’s targets · ridden at FTP {ftpWatts} W</h2>
          </VisuallyHidden>
        ) : (
          <h2 id={titleId} className={styles.title}>
            {freeTitle}
          </h2>
        )}
        {!isHere ? (
          <div className={samples.state.status === 'waiting' ? styles.arriving : undefined}>
            <RideShape ride={ride} />
          </div>
        ) : followsWorkout ? (
          <WorkoutGraph ride={ride} recovery={recovery} />
        ) : (
          <FreeRideGraph samples={ride.samples} ftpWatts={ftpWatts} outdoor={ride.outdoor ?? false} />
        )}
        {isHere && <p className={styles.hint}>Press and hold to read a second</p>}
        <RideSamplesStatus samples={samples} />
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
