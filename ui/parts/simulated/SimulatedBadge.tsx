import { useId } from 'react'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { useRidingPlatform } from '../services/use-platform.tsx'
import styles from './SimulatedBadge.module.css'

/** Marks a screen whose devices are simulated; nothing where they are real. */
export function SimulatedBadge() {
  const id = useId()
  const { devices } = useRidingPlatform()
  if (!useObservableValue(devices.simulated)) return null
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard has to reach what explains the badge
    <span className={styles.badge} tabIndex={0} aria-describedby={id}>
      <span aria-hidden="true">≈</span> Simulated
      <span id={id} role="tooltip" className={styles.tooltip}>
        Bluetooth is simulated: the devices here are not real.
      </span>
    </span>
  )
}
