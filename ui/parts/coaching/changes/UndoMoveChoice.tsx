import { useState } from 'react'
import { formatOnDay } from '#core/base/day-words.ts'
import { addDays, type Day, mondayOf } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import type { CalendarWeek, TakenDay } from '#core/contract/records/schedule-views.ts'
import { isFreeDay } from '#core/schedule/free-day.ts'
import { dayTakenQuestion } from '#core/words/changes/undo-words.ts'
import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { MonthDayPicker } from '../../../kit/form/MonthDayPicker.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { Notice } from '../../../kit/Notice.tsx'

interface UndoMoveChoiceProps {
  readonly change: PlanChange
  readonly taken: TakenDay
  readonly today: Day
  /** With the one in which the ride is now. */
  readonly weeks: readonly CalendarWeek[]
  readonly pending: boolean
  readonly error?: string | undefined
  readonly onPutOn: (day: Day) => void
  readonly onKeep: () => void
}

/** Asks where a moved ride goes when the day it came from has another one by now. */
export function UndoMoveChoice(props: UndoMoveChoiceProps) {
  const { change, taken, today, weeks, pending, error, onPutOn, onKeep } = props
  const [isPicking, setPicking] = useState(false)
  const [picked, pick] = useState<Day>()
  const days = weeks.flatMap((week) => week.days)
  const row = days.flatMap(({ planned }) => planned).find(({ id }) => id === change.scheduledId)
  const currentDay = row?.date ?? change.after.date ?? change.date
  const monday = mondayOf(currentDay)
  const day = isPicking ? picked : taken.freeDay
  return (
    <Dialog
      size="ask"
      title={dayTakenQuestion(change, taken, row)}
      trackAs="undo-move"
      dismissible={!pending}
      closeButton={!pending}
      onClose={onKeep}
    >
      <Stack>
        {isPicking && (
          <MonthDayPicker
            label="Put it on"
            value={picked}
            onChange={pick}
            isSelectable={(date) => isFreeDay(days, date, today)}
            initialMonth={currentDay}
            minMonth={today > monday ? today : monday}
            maxMonth={addDays(monday, 6)}
            today={today}
            current={currentDay}
          />
        )}
        {error && <Notice tone="error">{error}</Notice>}
        {(day || isPicking) && (
          <Button
            variant="primary"
            size="dialog"
            loading={pending}
            disabled={!day}
            data-track="undo-move-put"
            onClick={() => day && onPutOn(day)}
          >
            {day ? `Put it ${formatOnDay(day, today)}` : 'Put it there'}
          </Button>
        )}
        <Button
          variant={isPicking ? 'ghost' : 'secondary'}
          size="dialog"
          disabled={pending}
          data-track="undo-move-keep"
          onClick={onKeep}
        >
          Keep it {formatOnDay(currentDay, today)}
        </Button>
        {!isPicking && (
          <Button variant="ghost" size="dialog" disabled={pending} onClick={() => setPicking(true)}>
            Pick another day…
          </Button>
        )}
      </Stack>
    </Dialog>
  )
}
