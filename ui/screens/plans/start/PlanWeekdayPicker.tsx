import { useId } from 'react'
import { shortWeekdayNames } from '#core/base/day-words.ts'
import { isSameData } from '#core/base/same-data.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import { pickPlanDays } from '#core/schedule/plan-start.ts'
import { countNoun } from '#core/words/numbers.ts'
import { capitalize } from '#core/words/phrases.ts'
import { weekdayListWords } from '#core/words/weekdays.ts'
import { classes } from '../../../kit/classes.ts'
import { Group } from '../../../kit/Group.tsx'
import { Text } from '../../../kit/Text.tsx'
import styles from './PlanWeekdayPicker.module.css'

interface PlanWeekdayPickerProps {
  /** The picked weekdays, Monday 0, in the week's order. */
  readonly value: readonly number[]
  readonly onChange: (weekdays: readonly number[]) => void
  /** How many the plan needs. */
  readonly required: number
  /** The days that the plan itself was written for. */
  readonly planDays: readonly number[]
  readonly activity?: 'ride' | 'train'
  readonly hintId?: string
  readonly note?: string | undefined
}

/** The days of the week that a plan is ridden on. */
export function PlanWeekdayPicker(props: PlanWeekdayPickerProps) {
  const { value, onChange, required, activity = 'ride' } = props
  const id = useId()
  const hintId = props.hintId ?? `${id}hint`
  const isComplete = value.length === required
  return (
    <Group className={styles.picker} aria-labelledby={`${id}label`} aria-describedby={hintId}>
      <Text id={`${id}label`} as="span" size="label">
        {activity === 'ride' ? 'Ride on' : 'Train on'}
      </Text>
      <div className={styles.days}>
        {shortWeekdayNames.map((name, weekday) => {
          const isPicked = value.includes(weekday)
          return (
            <button
              key={name}
              type="button"
              className={styles.day}
              aria-pressed={isPicked}
              data-track="plan-weekday"
              data-track-id={weekday}
              onClick={() =>
                onChange(
                  isPicked
                    ? value.filter((other) => other !== weekday)
                    : [...value, weekday].sort((a, b) => a - b),
                )
              }
            >
              {name}
              <span className={styles.check} aria-hidden="true">
                {isPicked && '✓'}
              </span>
            </button>
          )
        })}
      </div>
      <p id={hintId} role="status" className={classes(styles.hint, !isComplete && styles.wrong)}>
        {isComplete ? (
          completeHint(props)
        ) : (
          <>
            <span aria-hidden="true">⚠ </span>
            {wrongCountHint(value.length, required, activity)}
          </>
        )}
      </p>
    </Group>
  )
}

/** For days that are the rider's own anyway. */
export function ownDaysNote(
  slots: readonly WeekSlot[],
  required: number,
  weekdays: readonly number[],
): string | undefined {
  return isSameData(pickPlanDays(slots, required), weekdays)
    ? 'These are the days of your schedule; each week’s rides stay in the same order, so the long ride stays last.'
    : undefined
}

export function dayCountWords(count: number): string {
  return countNoun(count, 'day', 'days')
}

function completeHint({ required, planDays, activity, note }: PlanWeekdayPickerProps): string {
  const pick = `Pick ${dayCountWords(required)}.`
  if (note) return `${pick} ${note}`
  const order =
    activity === 'train'
      ? 'each week’s workouts stay in the same order.'
      : 'each week’s rides stay in the same order, so the long ride stays last.'
  return planDays.length > 0
    ? `${pick} The plan’s own days are ${weekdayListWords(planDays)}; ${order}`
    : `${pick} ${capitalize(order)}`
}

function wrongCountHint(picked: number, required: number, activity: 'ride' | 'train'): string {
  const kind = activity === 'ride' ? 'riding' : 'training'
  const days = countNoun(required, `${kind} day`, `${kind} days`)
  return `Pick ${dayCountWords(required)}: this plan’s busiest week has ${days}. You have picked ${picked}.`
}
