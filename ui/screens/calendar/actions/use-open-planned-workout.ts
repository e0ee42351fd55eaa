import { orLog } from '#core/base/or-log.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { openQuestionOf } from './missed-row-question.ts'
import { dismissRideActionError } from './ride-action-error.ts'
import type { CalendarDesk } from './use-calendar-desk.ts'
import type { OpenedRow } from './week-sheet.ts'

/** Opens a planned ride with its workout, or says why there is none. */
export function useOpenPlannedWorkout(desk: CalendarDesk) {
  const { operations, open, today } = desk
  const { workouts, plans, missed } = usePlatform()
  return async (row: ScheduledWorkout, opened: OpenedRow = {}): Promise<void> => {
    dismissRideActionError(desk)
    if (row.activity !== 'cycling') return open({ kind: 'elsewhere', row })
    if (!row.workoutId) return open({ kind: 'missing', row })
    // a ride that Ormelo would put in its place is shown at once, with the question about it
    const picked = openQuestionOf(missed.proposal.get())?.changes.find(
      (change) => change.row?.id === row.id && change.date === today && change.pick,
    )
    const workoutId = picked?.pick?.workoutId ?? row.workoutId
    const spec = {
      key: 'openPlanned',
      operation: 'getScheduledWorkout',
      failure: 'Couldn’t open this workout',
    } as const
    const result = await operations.run(spec, () =>
      Promise.all([
        workouts.get(workoutId),
        row.planId
          ? orLog(plans.get(row.planId), '[ormelo:ui] could not read the plan of a ride')
          : undefined,
      ]),
    )
    if (!result.ok) return
    const [workout, plan] = result.value
    open(
      workout
        ? { kind: 'planned', row, workout, ...(plan ? { plan } : {}), ...opened }
        : { kind: 'missing', row },
    )
  }
}
