import type { Day } from '#core/base/days.ts'
import { orLog } from '#core/base/or-log.ts'
import type { CalendarBreak, ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { upcomingDayFit } from '#core/schedule/planned-day-fit.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import { useActionRecorder } from '../../../kit/usage/use-recorders.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useStartRide } from '../../../parts/services/use-start-ride.ts'
import { backOnDayLine, movedRideLine } from '../../../parts/today/moved-ride.tsx'
import type { CalendarDesk } from './use-calendar-desk.ts'

export interface MoveActions {
  /** Dragged to another day. */
  drop(row: ScheduledWorkout, to: Day): void
  /** The move dialog has put it there. */
  moved(row: ScheduledWorkout, to: Day): void
  /** A missed ride goes to another day: that is remembered for the rules of the plan. */
  makeUp(row: ScheduledWorkout, to: Day): Promise<void>
  /** Puts it on today first. */
  ride(row: ScheduledWorkout, workout: Workout): Promise<void>
  moveBreak(planBreak: CalendarBreak, start: Day, end: Day): Promise<void>
}

const moveSpec = {
  key: 'moveWorkout',
  operation: 'moveScheduledWorkout',
  failure: 'Couldn’t move this ride',
} as const

/** Puts planned rides and days off on other days. */
export function useMoveActions(
  { operations: { run }, today, say, finish, during, close }: CalendarDesk,
  reload: () => Promise<void>,
): MoveActions {
  const { schedule, week } = usePlatform()
  const startRide = useStartRide()
  const record = useActionRecorder()

  async function moveBack(row: ScheduledWorkout): Promise<void> {
    const result = await run(moveSpec, () => schedule.move(row.id, row.date))
    if (!result.ok) return
    say(backOnDayLine(row, today))
    await reload()
  }

  function tellMoved(row: ScheduledWorkout, to: Day): void {
    logFitAction(week, row.id, upcomingDayFit(row, today, week.week.get()), 'moved')
    finish(movedRideLine(row, to, today), () => void moveBack(row))
    void reload()
  }

  async function move(row: ScheduledWorkout, to: Day): Promise<void> {
    const work = run(moveSpec, () => schedule.move(row.id, to))
    const result = await during(row.date, work)
    if (result.ok) tellMoved(row, to)
  }

  function logMissedMove(row: ScheduledWorkout, to: Day): void {
    if (row.date >= today) return
    void orLog(week.logMissedMove(row, to), `[week] could not log the day ${row.id} went to`)
  }

  return {
    drop(row, to) {
      record('move-workout', { id: row.id, from: row.date, to }, 'calendar', { control: 'drag' })
      void move(row, to)
    },
    moved(row, to) {
      logMissedMove(row, to)
      tellMoved(row, to)
    },
    makeUp(row, to) {
      logMissedMove(row, to)
      return move(row, to)
    },
    async ride(row, workout) {
      if (row.date > today) {
        const result = await run(moveSpec, () => schedule.move(row.id, today))
        if (!result.ok) return
      }
      close()
      startRide?.(workout, row.id)
    },
    async moveBreak({ id: breakId, name }, start, end) {
      const spec = {
        key: 'moveBreak',
        operation: 'moveBreak',
        failure: 'Couldn’t move the days off',
      } as const
      const result = await run(spec, () => schedule.moveBreak({ breakId, name, start, end }))
      if (result.ok) await reload()
    },
  }
}
