import { useState } from 'react'
import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { fitPlannedToDay } from '#core/schedule/planned-day-fit.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import type { Done } from '../../kit/DoneNotice.tsx'
import type { OperationSpec } from '../../kit/operations/run-operation.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { backBesideRideLine, replacedByRideLine } from '../../parts/today/replaced-by-ride.tsx'
import { moveFailure, type TodayAction, type TodayOperations } from './today-failures.ts'

export interface DayActions {
  /** What came of a ride that took the place of the planned one. */
  readonly replaced: Done | undefined
  moveToToday(row: ScheduledWorkout): void
  replace(row: ScheduledWorkout, ride: Ride): void
  skip(row: ScheduledWorkout): void
  /** Remembers that the rider moved a ride that is too long for its day. */
  moved(row: ScheduledWorkout): void
}

/** What the rider does with the planned rides of today. */
export function useDayActions(
  { run }: TodayOperations,
  today: Day | undefined,
  reload: () => void,
): DayActions {
  const { schedule, week } = usePlatform()
  const [replaced, setReplaced] = useState<Done>()
  const moved = (row: ScheduledWorkout) =>
    logFitAction(week, row.id, fitPlannedToDay(row, week.week.get()), 'moved')

  async function change(spec: OperationSpec<TodayAction>, work: () => Promise<void>): Promise<boolean> {
    const { ok } = await run(spec, work)
    if (ok) reload()
    return ok
  }

  async function undoReplace(row: ScheduledWorkout, ride: Ride, day: Day): Promise<void> {
    const spec = { key: 'undoReplace', operation: 'undoReplace', failure: 'Couldn’t undo that' } as const
    if (await change(spec, () => schedule.undoReplace(row.id))) {
      setReplaced({ words: backBesideRideLine(ride, row, day) })
    }
  }

  return {
    replaced,
    moved,
    async moveToToday(row) {
      if (!today) return
      const spec = { key: 'moveToToday', operation: 'moveScheduledWorkout', failure: moveFailure } as const
      if (await change(spec, () => schedule.move(row.id, today))) moved(row)
    },
    async replace(row, ride) {
      if (!today) return
      const spec = { key: 'replace', operation: 'replaceWithRide', failure: 'Couldn’t replace it' } as const
      if (await change(spec, () => schedule.replaceWithRide(row.id, ride.id))) {
        setReplaced({
          words: replacedByRideLine(ride, row, today),
          undo: () => void undoReplace(row, ride, today),
        })
      }
    },
    skip(row) {
      const spec = {
        key: 'skipToday',
        operation: 'skipScheduled',
        failure: 'Couldn’t skip this ride',
      } as const
      void change(spec, () => schedule.skip(row.id))
    },
  }
}
