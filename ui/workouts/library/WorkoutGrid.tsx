import { useVirtualizer } from '@tanstack/react-virtual'
import { type ReactNode, useCallback } from 'react'
import type { WorkoutSummary } from '#core/contract/library-views.ts'
import { useElementWidth } from '../../kit/hooks/use-element-width.ts'
import { useScrollPlace } from '../../kit/hooks/use-scroll-place.ts'
import styles from './WorkoutGrid.module.css'

const cardHeight = 286
const narrowestCard = 280
const gap = 16

/** Cards in as many columns as fit. Only the rows in view are drawn. */
export function WorkoutGrid({
  items,
  total,
  draw,
}: {
  readonly items: readonly WorkoutSummary[]
  readonly total: number
  readonly draw: (workout: WorkoutSummary) => ReactNode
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
  const columns = Math.max(1, Math.floor((width + gap) / (narrowestCard + gap)))
  const rows = useVirtualizer({
    count: Math.ceil(items.length / columns),
    getScrollElement: () => scroller,
    estimateSize: () => cardHeight,
    gap,
    scrollMargin: top,
    overscan: 1,
  })
  const drawn = rows.getVirtualItems()
  const [first, last] = [drawn[0], drawn.at(-1)]
  const from = (first?.index ?? 0) * columns
  return (
    <ul
      ref={attach}
      className={styles.grid}
      aria-label="Workouts"
      style={{
        gap,
        gridAutoRows: cardHeight,
        gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
        height: rows.getTotalSize(),
        paddingTop: first ? first.start - top : 0,
      }}
    >
      {last &&
        items.slice(from, (last.index + 1) * columns).map((workout, index) => (
          // a new list changes the cards that are there: quicker than drawing all of them anew
          // biome-ignore lint/suspicious/noArrayIndexKey: the place in the list is what stays
          <li key={from + index} aria-posinset={from + index + 1} aria-setsize={total}>
            {draw(workout)}
          </li>
        ))}
    </ul>
  )
}
