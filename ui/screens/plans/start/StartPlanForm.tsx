import { useId, useState } from 'react'
import { formatDateRange, formatRelativeDay } from '#core/base/day-words.ts'
import { addDays, type Day } from '#core/base/days.ts'
import { isSameData } from '#core/base/same-data.ts'
import { schedulePlanTitle } from '#core/schedule/plan-names.ts'
import { pickPlanDays } from '#core/schedule/plan-start.ts'
import { describePlanReplacement } from '#core/words/plans.ts'
import { Button } from '../../../kit/Button.tsx'
import { DialogFoot } from '../../../kit/dialog/DialogFoot.tsx'
import { ButtonChoice } from '../../../kit/form/ButtonChoice.tsx'
import { DateField } from '../../../kit/form/DateField.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { stripFailurePrefix } from '../../../kit/operations/strip-failure-prefix.ts'
import { FitChoice } from './FitChoice.tsx'
import { PlanFirstWeek } from './PlanFirstWeek.tsx'
import { PlanWeekdayPicker } from './PlanWeekdayPicker.tsx'
import { RidesThatDoNotFit } from './RidesThatDoNotFit.tsx'
import styles from './StartPlanForm.module.css'
import {
  type PlanStartOptions,
  type PlanStartState,
  planStartFailures,
  usePlanStart,
} from './use-plan-start.ts'

interface StartPlanFormProps extends Omit<PlanStartOptions, 'firstStart'> {
  /** Days to start on that have a name of their own. */
  readonly starts?: readonly StartOption[]
  readonly cancelLabel?: string
  readonly onCancel: () => void
  /** The rides of the first week with the chip of their zone. */
  readonly zoneRows?: boolean
}

interface StartOption {
  readonly label: string
  readonly date: Day
}

/** Puts a plan of the library on the calendar. */
export function StartPlanForm(props: StartPlanFormProps) {
  const { plan, starts, cancelLabel = 'Cancel', onCancel, onStarted, zoneRows = false, ...options } = props
  const form = usePlanStart({ ...options, plan, onStarted, firstStart: starts?.[0]?.date })
  const { startDate, weekdays, required, dayError, isComplete, kept, errorOf } = form
  const hintId = useId()
  const firstWeek = plan.weeks[0]?.number ?? 1
  return (
    <>
      <div className={styles.form} inert={kept !== undefined}>
        <StartDay form={form} starts={starts} weekWords={weekWords(form, firstWeek, plan.weeks.length)} />
        <PlanWeekdayPicker
          value={weekdays}
          required={required}
          planDays={form.planDays}
          activity={plan.discipline === 'triathlon' ? 'train' : 'ride'}
          hintId={hintId}
          note={isSameData(pickPlanDays(form.slots, required), weekdays) ? ownDaysNote : undefined}
          onChange={form.setWeekdays}
        />
        {!kept && form.tooLong.length > 0 && (
          <>
            <RidesThatDoNotFit lines={form.tooLong} />
            <FitChoice value={form.fit} onChange={form.setFit} />
          </>
        )}
        {isComplete && dayError === undefined && (
          <PlanFirstWeek form={form} week={firstWeek} zoneRows={zoneRows} />
        )}
        {/* once the plan has started, it has ended them */}
        {!kept &&
          form.affected.map(({ schedule, remaining }) => (
            <Notice
              key={schedule.id}
              tone="warning"
              title={`${schedulePlanTitle(schedule)} is already on your calendar`}
            >
              {describePlanReplacement(dayError === undefined ? startDate : undefined, remaining, form.today)}
            </Notice>
          ))}
        <AffectedFailure error={errorOf('affected')} />
        <FailedNotice failure={planStartFailures.start} error={errorOf('start')} />
      </div>
      <DialogFoot className={styles.foot}>
        {kept ? (
          <Notice
            tone="warning"
            title="Your plan is on the calendar"
            action={
              <Button autoFocus onClick={() => onStarted(kept.schedule)}>
                Done
              </Button>
            }
          >
            {keptAsWrittenText(kept.count)}
          </Notice>
        ) : (
          <>
            <Button size="dialog" variant="ghost" disabled={form.isStarting} onClick={onCancel}>
              {cancelLabel}
            </Button>
            <Button
              size="dialog"
              variant="primary"
              disabled={!form.canStart}
              loading={form.isStarting}
              aria-describedby={isComplete ? undefined : hintId}
              onClick={form.start}
            >
              Put it on the calendar
            </Button>
          </>
        )}
      </DialogFoot>
    </>
  )
}

const ownDaysNote =
  "These are the days of your schedule; each week's rides stay in the same order, so the long ride stays last."

const dateChoice = 'date'

function StartDay(props: {
  readonly form: PlanStartState
  readonly starts: readonly StartOption[] | undefined
  readonly weekWords: string | undefined
}) {
  const { form, starts, weekWords: words } = props
  const [choice, setChoice] = useState(starts ? '0' : dateChoice)
  return (
    <>
      {starts && (
        <ButtonChoice
          look="pills"
          label="Start"
          value={choice}
          options={[
            ...starts.map(({ label }, index) => ({ value: String(index), label })),
            { value: dateChoice, label: 'A date I pick' },
          ]}
          onChange={(value) => {
            setChoice(value)
            const option = starts[value === dateChoice ? 0 : Number(value)]
            if (option) form.setStartDate(option.date)
          }}
        />
      )}
      {choice === dateChoice ? (
        <DateField
          label="Start on"
          value={form.startDate}
          min={form.today}
          error={form.dayError}
          hint={words}
          onChange={form.setStartDate}
        />
      ) : (
        <p>{words}</p>
      )}
    </>
  )
}

function weekWords(
  { startDate, dayError, today }: PlanStartState,
  firstWeek: number,
  weekCount: number,
): string | undefined {
  if (dayError !== undefined) return undefined
  const firstDays = formatDateRange(startDate, addDays(startDate, 6), today)
  const lastDay = formatRelativeDay(addDays(startDate, 7 * weekCount - 1), today)
  return `Week ${firstWeek} is ${firstDays}; week ${firstWeek + weekCount - 1} ends ${lastDay}. The plan's weeks run from the day you start.`
}

function AffectedFailure({ error }: { readonly error: string | undefined }) {
  if (error === undefined) return null
  return (
    <Notice tone="warning" title={planStartFailures.affected}>
      {stripFailurePrefix(error, planStartFailures.affected)} Starting this plan ends any plan still on your
      calendar from that day on.
    </Notice>
  )
}

function keptAsWrittenText(count: number): string {
  return count === 1
    ? '1 ride had no shorter version that fits, so it stays as written.'
    : `${count} rides had no shorter version that fits, so they stay as written.`
}
