import { useState } from 'react'
import { shortWeekdayNames } from '#core/base/day-words.ts'
import { formatRideMinutes } from '#core/words/durations.ts'
import { Button } from '../../../kit/Button.tsx'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { ChoiceGroup } from '../stage/ChoiceGroup.tsx'
import { StageFine } from '../stage/StageWords.tsx'
import { type RideMinutes, type RidingDays, weekdaysOf, weekTotalWords, withDay } from './riding-days.ts'

const weekdayOptions = shortWeekdayNames.map((title, weekday) => ({ value: String(weekday), title }))
const lengths: readonly RideMinutes[] = [20, 30, 45, 60, 75, 90, 120]
const lengthOptions = lengths.map((minutes) => ({
  value: String(minutes),
  label: formatRideMinutes(minutes),
}))
const lengthOf = (value: string) => lengths.find((minutes) => String(minutes) === value)

interface DayChoiceProps {
  readonly labelledBy: string
  readonly days: RidingDays
  readonly onChange: (days: RidingDays) => void
}

/** The riding days with one length for all of them, and then one of its own for any. */
export function DayChoice({ labelledBy, days, onChange }: DayChoiceProps) {
  const weekdays = weekdaysOf(days)
  const [common, setCommon] = useState(() => days.get(weekdays[0] ?? 0))
  const [open, setOpen] = useState<number>()
  const openDay = open !== undefined && days.has(open) ? open : undefined
  return (
    <>
      <ChoiceGroup
        mode="many"
        keys="digits"
        arrangement="row"
        labelledBy={labelledBy}
        options={weekdayOptions}
        value={weekdays.map(String)}
        onChange={(chosen) =>
          onChange(new Map(chosen.map(Number).map((day) => [day, days.get(day) ?? common])))
        }
      />
      <RadioChoice
        label="About how long on each"
        options={lengthOptions}
        value={common && String(common)}
        track="goal-option"
        onChange={(value) => {
          const minutes = lengthOf(value)
          setCommon(minutes)
          onChange(new Map(weekdays.map((day) => [day, minutes])))
        }}
      />
      {weekdays.length > 0 && common && (
        <Stack gap={3}>
          <StageFine>Change any day on its own.</StageFine>
          <Row as="ul" wrap aria-label="Your days">
            {weekdays.map((day) => (
              <li key={day}>
                <Button
                  aria-pressed={day === openDay}
                  data-track="schedule-day"
                  data-track-id={day}
                  onClick={() => setOpen(day === openDay ? undefined : day)}
                >
                  {shortWeekdayNames[day]} {formatRideMinutes(days.get(day) ?? common)}
                </Button>
              </li>
            ))}
          </Row>
          {openDay !== undefined && (
            <RadioChoice
              label={`How long on ${shortWeekdayNames[openDay]}?`}
              options={lengthOptions}
              value={String(days.get(openDay))}
              track="goal-option"
              onChange={(value) => onChange(withDay(days, openDay, lengthOf(value)))}
            />
          )}
          <p role="status">{weekTotalWords(days)}</p>
        </Stack>
      )}
    </>
  )
}
