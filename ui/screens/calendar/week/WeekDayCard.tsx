import type { CSSProperties, PointerEvent as PointerPress } from 'react'
import { formatLongDate } from '#core/base/day-words.ts'
import type { EntityId } from '#core/base/ids.ts'
import { classes } from '../../../kit/classes.ts'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Icon } from '../../../kit/Icon.tsx'
import { IconButton } from '../../../kit/IconButton.tsx'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import { LogoMark } from '../../../parts/theme/LogoMark.tsx'
import { DayEntry } from './DayEntry.tsx'
import { DayMarkLine } from './DayMarkLine.tsx'
import { DaysOffLine } from './DaysOffLine.tsx'
import type { DayActions, WeekDayCardState } from './day-actions.ts'
import { dayStateMark } from './entry-words.ts'
import { MissedRideChoice } from './MissedRideChoice.tsx'
import { UsualDayLane } from './UsualDayLane.tsx'
import styles from './WeekDayCard.module.css'
import { WhyMissedAsk } from './WhyMissedAsk.tsx'
import type { OpenEntry, WeekDayModel } from './week-day.ts'

export const todayCardId = 'week-today'

interface WeekDayCardProps extends WeekDayCardState {
  readonly day: WeekDayModel
  readonly actions: DayActions
  /** An empty day says nothing: the whole week is empty, or not read. */
  readonly silent: boolean
  readonly canAdd: boolean
  readonly isTarget: boolean
  readonly draggedKey?: EntityId | undefined
  readonly onDragStart?: ((event: PointerPress<HTMLElement>, entry: OpenEntry) => void) | undefined
}

/** All that one day of the week holds, and asks. */
export function WeekDayCard(props: WeekDayCardProps) {
  const { day, actions, today, replaceFailed, proposal, canAdd, onDragStart } = props
  const { date, name, entries, isToday, planBreak, lane } = day
  const busy = props.busyDate === date
  const asks = props.asks === date
  const state = dayStateMark(entries)
  const isEmpty = entries.length === 0 && !planBreak
  const emptyWords = day.isEvent ? 'Event day' : !props.silent && 'Nothing planned'
  const failed = replaceFailed && entries.some(({ key }) => key === replaceFailed.key) && replaceFailed
  const add = canAdd && (
    <IconButton
      label={`Add a ride to ${formatLongDate(date)}`}
      title="Add a ride"
      size="sm"
      variant="ghost"
      data-track="add-ride"
      onClick={() => actions.onAddRide?.(date)}
    >
      <Icon name="plus" />
    </IconButton>
  )
  return (
    <li
      id={isToday ? todayCardId : undefined}
      tabIndex={isToday ? -1 : undefined}
      className={classes(
        styles.day,
        isToday && styles.today,
        day.isPast && styles.past,
        props.isTarget && styles.target,
        entries.length === 0 && styles.empty,
      )}
      style={isToday ? ({ '--day-zone': zoneColorVar(day.zone) } as CSSProperties) : undefined}
      aria-label={`${name} ${day.dayNumber}${isToday ? ', today' : ''}${asks ? '. Ormelo has a question about it' : ''}`}
      aria-current={isToday ? 'date' : undefined}
      data-date={date}
      data-track="day"
    >
      <div className={styles.date}>
        <h2
          className={classes(styles.heading, state && styles.gone)}
          aria-label={[
            `${formatLongDate(date)}${isToday ? ', today' : ''}${state ? `, ${state.word.toLowerCase()}` : ''}`,
            ...(asks ? ['Ormelo has a question about it'] : []),
          ].join('. ')}
        >
          <span className={styles.weekday}>{day.label}</span>&nbsp;
          <span className={styles.number}>{day.dayNumber}</span>
          {isToday && <span className={styles.now}> Today</span>}
          {asks && <LogoMark className={styles.asks} />}
          {state && (
            <span className={styles.state}>
              {' '}
              <Icon name={state.icon} /> {state.word}
            </span>
          )}
        </h2>
        {!isEmpty && add}
      </div>
      <div className={styles.body}>
        {planBreak && <DaysOffLine planBreak={planBreak} entries={entries} busy={busy} actions={actions} />}
        {entries.map((entry) => (
          <DayEntry
            key={entry.key}
            {...props}
            {...actions}
            entry={entry}
            toldByDay={state !== undefined}
            dragging={props.draggedKey === entry.key}
            onDragStart={
              onDragStart && entry.kind === 'planned' ? (event) => onDragStart(event, entry) : undefined
            }
          />
        ))}
        {failed && <FormAlert>{failed.message}</FormAlert>}
        {isEmpty && (add || emptyWords) && (
          <p className={styles.nothing}>
            {emptyWords}
            {add}
          </p>
        )}
        {day.marks.map((mark) => (
          <DayMarkLine key={mark.words} mark={mark} busy={busy} actions={actions} />
        ))}
        {day.choices.map((choice) => (
          <MissedRideChoice key={choice.row.id} day={name} choice={choice} busy={busy} actions={actions} />
        ))}
        {day.askWhy.map((row) => (
          <WhyMissedAsk
            key={row.id}
            day={name}
            row={row}
            answer={day.answers.get(row.id)}
            today={today}
            busy={busy}
            onAnswer={actions.onAnswerWhy}
          />
        ))}
        {proposal?.date === date && proposal.card}
        {(lane.kind === 'set' || lane.kind === 'old') && (
          <UsualDayLane day={day} lane={lane} busy={busy} actions={actions} />
        )}
      </div>
    </li>
  )
}
