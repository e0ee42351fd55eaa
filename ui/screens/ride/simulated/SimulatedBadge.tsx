import { useId } from 'react'
import styles from './SimulatedBadge.module.css'

export function SimulatedBadge() {
  const id = useId()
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
