import { type ReactNode, useState } from 'react'
import { formatOnDay } from '#core/base/day-words.ts'
import { addDays, type Day, mondayOf } from '#core/base/days.ts'
import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { MonthDayPicker } from '../../../kit/form/MonthDayPicker.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { Notice } from '../../../kit/Notice.tsx'

interface UndoMoveChoiceProps {
  readonly heading: string
  /** Where the ride is now. */
  readonly currentDay: Day
  readonly freeDay?: Day | undefined
  readonly today: Day
  readonly canPick: (day: Day) => boolean
  readonly pending?: 'put' | 'keep' | undefined
  readonly error?: string | undefined
  readonly onPutOn: (day: Day) => void
  readonly onKeep: () => void
}

/** Asks where a moved ride goes when the day it came from has another one by now. */
export function UndoMoveChoice(props: UndoMoveChoiceProps) {
  const { heading, currentDay, freeDay, today, pending, error, onKeep } = props
  const [isPicking, setPicking] = useState(false)
  const isBusy = pending !== undefined
  return (
    <Dialog
      size="ask"
      title={heading}
      trackAs="undo-move"
      dismissible={!isBusy}
      closeButton={!isBusy}
      onClose={onKeep}
    >
      <Stack>
        {isPicking ? (
          <PickedDay {...props} alert={error && <Notice tone="error">{error}</Notice>} />
        ) : (
          <>
            {error && <Notice tone="error">{error}</Notice>}
            {freeDay && <PutButton {...props} day={freeDay} />}
            <Button size="dialog" disabled={isBusy} data-track="undo-move-keep" onClick={onKeep}>
              Keep it {formatOnDay(currentDay, today)}
            </Button>
            <Button variant="ghost" size="dialog" disabled={isBusy} onClick={() => setPicking(true)}>
              Pick another day…
            </Button>
          </>
        )}
      </Stack>
    </Dialog>
  )
}

function PickedDay(props: UndoMoveChoiceProps & { readonly alert: ReactNode }) {
  const { currentDay, today, canPick, pending, onKeep } = props
  const [day, setDay] = useState<Day>()
  const monday = mondayOf(currentDay)
  return (
    <>
      <MonthDayPicker
        label="Put it on"
        value={day}
        onChange={setDay}
        isSelectable={canPick}
        initialMonth={currentDay}
        minMonth={today > monday ? today : monday}
        maxMonth={addDays(monday, 6)}
        today={today}
        current={currentDay}
      />
      {props.alert}
      <PutButton {...props} day={day} />
      <Button
        variant="ghost"
        size="dialog"
        disabled={pending !== undefined}
        data-track="undo-move-keep"
        onClick={onKeep}
      >
        Keep it {formatOnDay(currentDay, today)}
      </Button>
    </>
  )
}

function PutButton({
  day,
  today,
  pending,
  onPutOn,
}: UndoMoveChoiceProps & { readonly day: Day | undefined }) {
  return (
    <Button
      variant="primary"
      size="dialog"
      loading={pending === 'put'}
      disabled={pending !== undefined || day === undefined}
      data-track="undo-move-put"
      onClick={() => day && onPutOn(day)}
    >
      {day ? `Put it ${formatOnDay(day, today)}` : 'Put it there'}
    </Button>
  )
}
