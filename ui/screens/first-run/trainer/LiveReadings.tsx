import type { LiveFrame } from '#core/devices/records.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useRidingPlatform } from '../../../parts/services/use-platform.tsx'
import { useStageLook } from '../stage/stage-look.ts'
import styles from './LiveReadings.module.css'

/** What the rider's legs do right now: large on the stage, three figures in a row on a classic page. */
export function LiveReadings() {
  const { powerWatts, cadenceRpm, heartRateBpm }: Partial<LiveFrame> =
    useObservableValue(useRidingPlatform().devices.frame) ?? {}
  const { look } = useStageLook()
  if (look === 'stage') {
    const others = [
      cadenceRpm !== undefined && `${Math.round(cadenceRpm)} rpm`,
      heartRateBpm !== undefined && `${Math.round(heartRateBpm)} bpm`,
    ]
    return (
      <div className={styles.readings}>
        <p className={styles.watts}>
          <Shown value={powerWatts} />
          <small> W</small>
        </p>
        <p className={styles.others}>{others.filter(Boolean).join(' · ')}</p>
      </div>
    )
  }
  const figures = [
    [powerWatts, 'W'],
    [cadenceRpm, 'rpm'],
    [heartRateBpm, 'bpm'],
  ] as const
  return (
    <div className={styles.row} aria-hidden="true">
      {figures.map(([value, unit]) => (
        <p key={unit} className={styles.figure}>
          <Shown value={value} />
          <small> {unit}</small>
        </p>
      ))}
    </div>
  )
}

function Shown({ value }: { readonly value: number | undefined }) {
  return value === undefined ? <span className={styles.none}>–</span> : Math.round(value)
}
