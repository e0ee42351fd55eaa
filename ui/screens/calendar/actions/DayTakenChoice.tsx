import { isFreeDay } from '#core/schedule/free-day.ts'
import { dayTakenQuestion } from '#core/words/changes/undo-words.ts'
import { UndoMoveChoice } from '../../../parts/coaching/index.ts'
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
  return (
    <UndoMoveChoice
      heading={dayTakenQuestion(change, sheet, row)}
      currentDay={item.day}
      freeDay={freeDay}
      today={desk.today}
      canPick={(day) => isFreeDay(days, day, desk.today)}
      pending={changes.pending === change.id ? 'put' : undefined}
      error={changes.failed === change.id ? 'Couldn’t undo that.' : undefined}
      onPutOn={(day) => void changes.undo(item, day)}
      onKeep={desk.close}
    />
  )
}
