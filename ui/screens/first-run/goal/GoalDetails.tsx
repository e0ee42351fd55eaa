import { addDays, type Day } from '#core/base/days.ts'
import type { EventHours } from '#core/contract/records/goal-records.ts'
import { type InputIssue, soonestDays } from '#core/training/goals/goal-input.ts'
import { eventHoursWords, ftpNowText, goalIssueWords } from '#core/words/goals.ts'
import { DateField } from '../../../kit/form/DateField.tsx'
import { DigitsField } from '../../../kit/form/DigitsField.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { GoalStepAnswers } from './goal-step-answers.ts'

const eventHoursChoices = Object.entries(eventHoursWords).map(([value, label]) => ({
  value: value as EventHours,
  label,
}))

interface GoalDetailsProps {
  readonly answers: GoalStepAnswers
  readonly today: Day
  readonly issue: InputIssue | undefined
  readonly onChange: (part: Partial<GoalStepAnswers>) => void
}

/** What an event or a number needs to know. */
export function GoalDetails({ answers, today, issue, onChange }: GoalDetailsProps) {
  const { answer, date, eventHours, ftp } = answers
  const { ftpWatts, ftpSetAt } = useObservableValue(usePlatform().athlete.settings)
  const isWrongNumber = issue?.code === 'invalid'
  const words = issue &&
    !isWrongNumber && { [issue.severity === 'error' ? 'error' : 'hint']: goalIssueWords[issue.code] }
  const day = {
    value: date,
    min: addDays(today, soonestDays),
    onChange: (next: Day) => onChange({ date: next }),
  }
  if (answer === 'event') {
    return (
      <>
        <DateField label="When is it?" {...day} {...words} />
        <RadioChoice
          label="About how long will it take you?"
          options={eventHoursChoices}
          value={eventHours}
          track="goal-option"
          onChange={(value) => onChange({ eventHours: value })}
        />
      </>
    )
  }
  return (
    <>
      <DigitsField
        label="The FTP you want to reach"
        unit="W"
        value={ftp}
        onChange={(value) => onChange({ ftp: value })}
      />
      {ftpSetAt && ftp !== undefined && !isWrongNumber && <p role="status">{ftpNowText(ftpWatts, ftp)}</p>}
      {isWrongNumber && <FormAlert>{goalIssueWords.invalid}</FormAlert>}
      <DateField label="By when?" {...day} {...words} />
    </>
  )
}
