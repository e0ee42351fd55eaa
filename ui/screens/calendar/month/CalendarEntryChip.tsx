import type { PointerEvent as PointerPress } from 'react'
import type { DayItem } from '#core/schedule/day-items.ts'
import { dayChips, dayItemLabel, entryStatusWord } from '#core/words/day-items.ts'
import { unbrokenLengths } from '#core/words/durations.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { tooLongWords } from '#core/words/usual-week.ts'
import { classes } from '../../../kit/classes.ts'
import { Facts } from '../../../kit/Facts.tsx'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import { HeartBadge } from '../../../parts/today/HeartBadge.tsx'
import styles from './CalendarEntryChip.module.css'

interface CalendarEntryChipProps {
  readonly item: DayItem
  readonly dragging?: boolean
  readonly onOpenEntry?: (item: DayItem) => void
  readonly onDragStart?: ((event: PointerPress<HTMLElement>) => void) | undefined
}

/** A ride or planned ride in the cell of its day. */
export function CalendarEntryChip({
  item,
  dragging = false,
  onOpenEntry,
  onDragStart,
}: CalendarEntryChipProps) {
  const facts = dayChips(item)
  const label = dayItemLabel(item)
  const tooLongFor = item.kind === 'planned' ? item.tooLongFor : undefined
  const status = entryStatusWord(item)
  return (
    <button
      type="button"
      className={classes(
        styles.chip,
        styles[item.status],
        item.free && styles.free,
        onDragStart && styles.movable,
        dragging && styles.dragging,
      )}
      style={{ borderColor: zoneColorVar(item.free ? undefined : item.zone) }}
      title={label}
      aria-label={label}
      aria-description={facts.join(', ')}
      data-track={`calendar-${item.kind}`}
      onPointerDown={onDragStart}
      onClick={() => onOpenEntry?.(item)}
    >
      <span className={styles.name}>
        {item.title?.full ?? (item.free ? item.name : <em>{item.name}</em>)}
        {item.heart && <HeartBadge passive silent size="small" />}
      </span>
      {status && <span className={styles.status}>{status}</span>}
      <span className={styles.facts} aria-hidden="true">
        <Facts>
          {joinFacts(tooLongFor !== undefined && unbrokenLengths(tooLongWords(tooLongFor)), ...facts)}
        </Facts>
      </span>
    </button>
  )
}
