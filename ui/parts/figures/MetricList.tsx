import type { CSSProperties } from 'react'
import { FigureValue } from '../../kit/FigureValue.tsx'
import styles from './MetricList.module.css'
import type { MetricCell } from './ride-metric-cells.ts'

export function MetricList({ cells }: { readonly cells: readonly MetricCell[] }) {
  const columns = {
    '--columns-wide': evenColumns(cells.length, 7),
    '--columns': evenColumns(cells.length, 5),
    '--columns-narrow': cells.length <= 4 ? cells.length : cells.length % 2 === 0 ? 2 : 3,
  } as CSSProperties
  return (
    <div className={styles.frame}>
      <dl className={styles.grid} style={columns}>
        {cells.map((cell) => (
          <FigureValue key={cell.label} size="large" {...cell} />
        ))}
      </dl>
    </div>
  )
}

/** As many columns as there may be, but so that no row is left with a lone cell. */
function evenColumns(cells: number, most: number): number {
  return Math.ceil(cells / Math.ceil(cells / most))
}
