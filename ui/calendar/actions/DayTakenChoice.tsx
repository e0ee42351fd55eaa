import type { Day } from '#core/base/days.ts'
import { dayTakenQuestion } from '#core/schedule/changes/undo-words.ts'
import { UndoMoveChoice } from '../../coaching/index.ts'
import type { CalendarHost } from './calendar-host.ts'
import type { WeekSheet } from './week-sheet.ts'

/** Asks where a ride should go whose old day has another one by now. */
export function DayTakenChoice(props: {
  readonly sheet: Extract<WeekSheet, { readonly kind: 'dayTaken' }>
  readonly host: CalendarHost
}) {
  const { sheet, host } = props
  const { item, freeDay } = sheet
  const { change } = item
  const { desk, changes, weeks } = host
  const days = weeks.flatMap((week) => week.days)
  const row = days.flatMap(({ planned }) => planned).find(({ id }) => id === change.scheduledId)
  const canPick = (date: Day) => {
    const day = days.find((each) => each.date === date)
    return Boolean(
      day &&
        date >= desk.today &&
        !day.planBreak &&
        day.rides.length === 0 &&
        !day.planned.some(({ status }) => status === 'planned'),
    )
  }
  return (
    <UndoMoveChoice
      heading={dayTakenQuestion(change, row)}
      currentDay={item.day}
      freeDay={freeDay}
      today={desk.today}
      canPick={canPick}
      pending={changes.pending === change.id ? 'put' : undefined}
      error={changes.failed === change.id ? 'Couldn’t undo that.' : undefined}
      onPutOn={(day) => void changes.undo(item, day)}
      onKeep={desk.close}
    />
  )
}
