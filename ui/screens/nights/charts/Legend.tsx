import { classes } from '../../../kit/classes.ts'
import styles from './Legend.module.css'

export interface LegendItem {
  readonly kind: 'swatch' | 'dot' | 'line' | 'band' | 'tallTick' | 'shortTick'
  readonly color: string
  readonly words: string
}

/** What the colours and marks of a chart stand for. */
export function Legend({ items }: { readonly items: readonly LegendItem[] }) {
  return (
    <ul className={styles.legend}>
      {items.map(({ kind, color, words }) => (
        <li key={words}>
          <span className={classes(styles.mark, styles[kind])} style={{ color }} />
          {words}
        </li>
      ))}
    </ul>
  )
}
