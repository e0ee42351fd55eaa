import { Button } from '../../../kit/Button.tsx'
import { Group } from '../../../kit/Group.tsx'
import { Icon } from '../../../kit/Icon.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import type { DayActions } from './day-actions.ts'
import styles from './UsualDayLane.module.css'
import type { UsualDayReading, WeekDayModel } from './week-day.ts'

/** What the rider usually does on that weekday. */
export function UsualDayLane(props: {
  readonly day: WeekDayModel
  readonly lane: Extract<UsualDayReading, { readonly kind: 'set' | 'old' }>
  readonly busy: boolean
  readonly actions: Pick<DayActions, 'onOpenLane' | 'onOldLane'>
}) {
  const { day, lane, busy, actions } = props
  const { onOpenLane, onOldLane } = actions
  if (lane.kind === 'old' && onOldLane) {
    return (
      <Group className={styles.lane} aria-label={`Your usual ${day.name}`}>
        <span>
          <Icon name="usual" /> {lane.words}
        </span>
        <Button disabled={busy} onClick={() => onOldLane(day, 'yes')}>
          Yes
        </Button>
        <Button disabled={busy} onClick={() => onOldLane(day, 'no')}>
          Not any more
        </Button>
        <LinkButton data-track="edit-usual-day" disabled={busy} onClick={() => onOldLane(day, 'edit')}>
          Edit {day.name}…
        </LinkButton>
      </Group>
    )
  }
  return (
    <button
      type="button"
      className={styles.press}
      aria-label={`Your usual ${day.name}: ${lane.words}. Edit`}
      data-track="edit-usual-day"
      disabled={!onOpenLane}
      onClick={() => onOpenLane?.(day)}
    >
      <Icon name="usual" /> {lane.words}
    </button>
  )
}
