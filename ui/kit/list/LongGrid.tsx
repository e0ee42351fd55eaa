import { useVirtualizer } from '@tanstack/react-virtual'
import { type ReactNode, useCallback, useLayoutEffect } from 'react'
import { useElementWidth } from '../hooks/use-element-width.ts'
import { useScrollPlace } from '../hooks/use-scroll-place.ts'
import styles from './LongGrid.module.css'

export interface GridLayout {
  readonly columns: number
  /** All rows are of one height. */
  readonly rowHeight: number
  readonly gap: number
}

/** Items in rows, however many there are: only the rows in view are drawn. */
export function LongGrid<Item>({
  label,
  items,
  total,
  layoutFor,
  draw,
}: {
  readonly label: string
  readonly items: readonly Item[]
  /** With those that are not loaded yet. */
  readonly total: number
  readonly layoutFor: (width: number) => GridLayout
  readonly draw: (item: Item) => ReactNode
}) {
  const [measure, width] = useElementWidth<HTMLUListElement>()
  const [place, { scroller, top }] = useScrollPlace<HTMLUListElement>()
  const attach = useCallback(
    (element: HTMLUListElement | null) => {
      const removers = [measure(element), place(element)]
      return () => {
        for (const remove of removers) remove?.()
      }
    },
    [measure, place],
  )
  const { columns, rowHeight, gap } = layoutFor(width)
  const rows = useVirtualizer({
    count: Math.ceil(items.length / columns),
    getScrollElement: () => scroller,
    estimateSize: () => rowHeight,
    gap,
    scrollMargin: top,
    overscan: 1,
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list keeps the old heights until it is told
  useLayoutEffect(() => rows.measure(), [rows, rowHeight])
  const drawn = rows.getVirtualItems()
  const [first, last] = [drawn[0], drawn.at(-1)]
  const from = (first?.index ?? 0) * columns
  return (
    <ul
      ref={attach}
      className={styles.grid}
      aria-label={label}
      style={{
        gap,
        gridAutoRows: rowHeight,
        gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
        height: rows.getTotalSize(),
        paddingTop: first ? first.start - top : 0,
      }}
    >
      {last &&
        items.slice(from, (last.index + 1) * columns).map((item, index) => (
          // a new list changes the items that are there: quicker than drawing all of them anew
          // biome-ignore lint/suspicious/noArrayIndexKey: the place in the list is what stays
          <li key={from + index} aria-posinset={from + index + 1} aria-setsize={total}>
            {draw(item)}
          </li>
        ))}
    </ul>
  )
}
