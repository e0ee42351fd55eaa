import type { ReactNode } from 'react'
import { formatWeekdayDay, shortMonthName, shortWeekdayNames, splitDay } from '#core/base/day-words.ts'
import { weekdayOf } from '#core/base/days.ts'
import type { ChangeHistoryItem } from '#core/words/changes/change-history.ts'
import type { ChangeSideWords } from '#core/words/changes/change-sides.ts'
import { Button } from '../../../kit/Button.tsx'
import { Chip } from '../../../kit/Chip.tsx'
import { Icon } from '../../../kit/Icon.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { Text } from '../../../kit/Text.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { YouSaidMark } from '../../../parts/marks/YouSaidMark.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import styles from './ChangedForYouItem.module.css'

interface ChangedForYouItemProps {
  readonly item: ChangeHistoryItem
  /** Its day is one of the week that is shown. */
  readonly isOfWeek: boolean
  readonly undoing: boolean
  readonly failed: boolean
  /** Any undo of the list is under way. */
  readonly busy: boolean
  readonly onUndo: (item: ChangeHistoryItem) => void
  readonly onWhy?: ((item: ChangeHistoryItem) => void) | undefined
}

/** One change, with what it was and what it is now. */
export function ChangedForYouItem(props: ChangedForYouItemProps) {
  const { item, isOfWeek, undoing, failed, busy, onUndo, onWhy } = props
  const { day, mark, was, now, reason, saidYes, state } = item
  const name = now.name ?? was.name
  const label = `${formatWeekdayDay(day)}${name ? `, ${name}` : ''}`
  return (
    <li className={styles.item}>
      <p className={styles.day}>
        {shortWeekdayNames[weekdayOf(day)]} <b>{splitDay(day)[2]}</b>
        {!isOfWeek && <span>{shortMonthName(splitDay(day)[1])}</span>}
      </p>
      <div className={styles.words}>
        <Text size="label">
          <Icon name={mark.icon} /> {mark.word} {item.fresh && <Chip tone="solid">New</Chip>}
        </Text>
        <Text tone="quiet">
          <VisuallyHidden>Was </VisuallyHidden>
          {changeRideWords(was)}
        </Text>
        <p>
          <VisuallyHidden>Now </VisuallyHidden>
          {changeRideWords(now)}
        </p>
        {reason && <Text tone="soft">{reason}</Text>}
        {saidYes && <YouSaidMark date={saidYes}>You said yes</YouSaidMark>}
        <State {...item} />
        {failed && (
          <Notice
            tone="error"
            title="Couldn’t undo that."
            action={
              <Button disabled={busy} onClick={() => onUndo(item)}>
                Try again
              </Button>
            }
          />
        )}
      </div>
      {(state === 'undo' || onWhy) && (
        <div className={styles.actions}>
          {state === 'undo' && (
            <Button
              aria-label={`Undo, ${label}`}
              data-track="undo-change"
              loading={undoing}
              disabled={busy}
              onClick={() => onUndo(item)}
            >
              <Icon name="undo" /> Undo
            </Button>
          )}
          {onWhy && <WhyButton label={`Why? ${label}`} track="why-change" onClick={() => onWhy(item)} />}
        </div>
      )}
    </li>
  )
}

function changeRideWords({ lead, name }: ChangeSideWords): ReactNode {
  return (
    <>
      {lead}
      {name && (
        <>
          {' '}
          (<em>{name}</em>)
        </>
      )}
    </>
  )
}

function State({ state, undoneOn }: Pick<ChangeHistoryItem, 'state' | 'undoneOn'>) {
  if (state === 'undo') return null
  return (
    <Text tone="soft">
      {state === 'ridden' && (
        <>
          <Icon name="check" /> Ridden
        </>
      )}
      {state === 'undone' && (
        <>
          <Icon name="undo" /> Undone {undoneOn}
        </>
      )}
      {state === 'passed' && 'Day passed'}
    </Text>
  )
}
