import { Button } from '../../../kit/Button.tsx'
import { Icon } from '../../../kit/Icon.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import type { DayActions } from './day-actions.ts'
import styles from './WeekDayCard.module.css'
import type { DayMark } from './week-day.ts'

/** A note on how a day and its rides go together. */
export function DayMarkLine(props: {
  readonly mark: DayMark
  readonly busy: boolean
  readonly actions: DayActions
}) {
  const { mark, busy, actions } = props
  const { words, longer } = mark
  const { onShorter, onWhy } = actions
  if (!longer) {
    return (
      <p className={styles.line}>
        <span>
          <Icon name="usual" /> {words}
        </span>
      </p>
    )
  }
  return (
    <p className={styles.line}>
      <span>
        <Icon name="longer" /> {words}
      </span>
      {onShorter && (
        <Button variant="ghost" disabled={busy} onClick={() => onShorter(longer)}>
          Shorter rides…
        </Button>
      )}
      {onWhy && (
        <WhyButton label={`Why? ${words}`} track="why-longer" onClick={() => onWhy('longer', longer.row)} />
      )}
    </p>
  )
}
