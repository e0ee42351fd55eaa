import type { CSSProperties } from 'react'
import styles from './MetricList.module.css'
import type { MetricCell } from './ride-metric-cells.ts'

export function MetricList({ cells }: { readonly cells: readonly MetricCell[] }) {
  const columns = {
    '--columns-wide': evenColumns(cells.length, 7),
    '--columns': evenColumns(cells.length, 5),
    '--columns-narrow': cells.length % 2 === 0 ? 2 : 3,
  } as CSSProperties
  return (
    <div className={styles.frame}>
      <dl className={styles.grid} style={columns}>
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

/** As many columns as there may be, but so that no row is left with a lone cell. */
function evenColumns(cells: number, most: number): number {
  return Math.ceil(cells / Math.ceil(cells / most))
}
