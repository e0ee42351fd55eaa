/*
 * Shows the name of the ride, a line about its workout, the state of its devices and a badge while
 * they are simulated. The facts and steps come from the caller, whereas the simulated flag is
 * observed from the platform, so the badge follows it during the ride.
 */
import { useMemo } from 'react'
import { workoutTitle } from '#core/training/workout-title.ts'
import type { RideFacts } from '#platform/ride/ride-facts.ts'
import type { RideSnapshot } from '#platform/ride/ride-snapshot.ts'
import { SimulatedBadge } from '../kit/devices/SimulatedBadge.tsx'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { useRidingPlatform } from '../kit/hooks/use-platform.tsx'
import { deviceLine } from './device-words.ts'
import styles from './RideHeader.module.css'
import type { RideDevices } from './use-ride-devices.ts'

interface RideHeaderProps {
  /**
   * Goes on the heading, which can take focus from code but is not a Tab stop.
   */
  readonly titleId: string
  readonly facts: RideFacts
  readonly steps: RideSnapshot['steps']
  readonly devices: RideDevices
}

export function RideHeader({ titleId, facts, steps, devices }: RideHeaderProps) {
  const isSimulated = useObservableValue(useRidingPlatform().devices.simulated)
  // A test gets no title line, only its name. Otherwise the title is worked out again only when
  // facts or steps is a new object.
  const title = useMemo(() => (facts.test ? undefined : workoutTitle({ steps })), [facts, steps])
  const line = deviceLine(devices.adapter, devices.paired)
  return (
    <header className={styles.header}>
      <h1 id={titleId} className={styles.name} tabIndex={-1}>
        {facts.workoutName}
      </h1>
      {title && <p className={styles.title}>{title.beside}</p>}
      <div className={styles.devices}>
        {line && (
          <p className={styles.line} role="status">
            {line}
          </p>
        )}
        {isSimulated && <SimulatedBadge />}
      </div>
    </header>
  )
}
