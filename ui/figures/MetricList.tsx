import styles from './MetricList.module.css'
import type { MetricCell } from './ride-metric-cells.ts'

export function MetricList({ cells }: { readonly cells: readonly MetricCell[] }) {
  return (
    <div className={styles.frame}>
      <dl className={styles.grid}>
        {cells.map(({ label, value, unit }) => (
          <div key={label} className={styles.cell}>
            <dt className={styles.label}>{label}</dt>
            <dd className={styles.value}>
              {value}
              {unit && <span className={styles.unit}> {unit}</span>}
            </dd>
          </div>
        ))}
      </dl>
    </div>
  )
}
