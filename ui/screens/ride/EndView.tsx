import { Check } from 'lucide-react'
import { useId, useState } from 'react'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import { isWholeWorkout } from '#core/training/workouts/completed-workout.ts'
import type { LiveRide } from '#platform/ride/ride-controller.ts'
import type { RideSnapshot } from '#platform/ride/ride-snapshot.ts'
import { Button } from '../../kit/Button.tsx'
import { Row } from '../../kit/Layout.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { Spinner } from '../../kit/Spinner.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { Text } from '../../kit/Text.tsx'
import { PowerGraph, RideMetricsGrid, TimeInZones } from '../../parts/figures/index.ts'
import { useMaxHeartRate } from '../../parts/services/use-max-heart-rate.ts'
import { FeltAfterRide, RideTestResult } from '../rides/index.ts'
import styles from './EndView.module.css'
import { focusFirst } from './focus-first.ts'
import { saveRideFailure } from './ride-host.ts'

interface EndViewProps {
  readonly ride: LiveRide
  readonly snapshot: RideSnapshot
  readonly onDone: () => Promise<void>
}

/** Keeps the line free until the ride has been summed up. */
const unknownYet = '\u00a0'

/** What the rider has done, while it is being saved and after. */
export function EndView({ ride, snapshot, onDone }: EndViewProps) {
  const titleId = useId()
  const { record, phase, isKept } = snapshot
  const [isLeaving, setIsLeaving] = useState(false)
  const leave = () => {
    setIsLeaving(true)
    void onDone().finally(() => setIsLeaving(false))
  }
  return (
    <main className={styles.view} aria-labelledby={titleId}>
      <div className={styles.page}>
        <Row as="header" gap={4} align="End" justify="Between">
          <div>
            <Text size="lead" tone="soft">
              {record ? (isWholeWorkout(record) ? 'Workout done' : 'Ended early') : unknownYet}
            </Text>
            <h1 ref={focusFirst} id={titleId} className={styles.title} tabIndex={-1}>
              {ride.facts.workoutName}
            </h1>
          </div>
          <SaveState phase={phase} />
        </Row>
        {phase === 'saveFailed' && (
          <Notice
            tone="error"
            title={saveRideFailure}
            action={
              <Button variant="primary" onClick={ride.retrySave}>
                Try again
              </Button>
            }
          >
            {snapshot.saveFailure}
          </Notice>
        )}
        {record && <Summary record={record} phase={phase} />}
        <footer className={styles.foot}>
          {phase === 'saveFailed' && (
            <p className={styles.note} role="status">
              {isKept
                ? 'You can leave: the ride stays on this computer, and Ormelo asks about it again.'
                : 'Don’t leave yet: the end of the ride isn’t stored on this computer. Try again in a moment.'}
            </p>
          )}
          <Button
            size="bike"
            variant={phase === 'saved' ? 'primary' : 'secondary'}
            disabled={phase === 'ending'}
            loading={isLeaving}
            onClick={leave}
          >
            {phase === 'saveFailed' ? 'Leave for now' : 'Done'}
          </Button>
        </footer>
      </div>
    </main>
  )
}

function SaveState({ phase }: Pick<RideSnapshot, 'phase'>) {
  return (
    <p className={styles.saveState} role="status">
      {phase === 'ending' && (
        <>
          <Spinner /> Saving…
        </>
      )}
      {phase === 'saved' && (
        <>
          <Check size={18} aria-hidden="true" /> Saved
        </>
      )}
    </p>
  )
}

function Summary(props: { readonly record: RideWithSamples; readonly phase: RideSnapshot['phase'] }) {
  const { record, phase } = props
  const maxHeartRate = useMaxHeartRate()
  const { metrics, steps = [], samples, ftpWatts } = record
  return (
    <>
      <RideTestResult ride={record} />
      <Surface as="section" aria-label="Numbers">
        <RideMetricsGrid metrics={metrics} showLoad={ftpWatts > 0} />
      </Surface>
      <FeltAfterRide ride={record} phase={phase} />
      <Surface as="section" title="Your power and the workout’s targets">
        <PowerGraph steps={steps} ftpWatts={ftpWatts} samples={samples} maxHeartRateBpm={maxHeartRate} />
      </Surface>
      <Surface as="section" title="Time in zones">
        <TimeInZones secondsInZone={metrics.secondsInZone} totalSeconds={metrics.durationSeconds} />
      </Surface>
    </>
  )
}
