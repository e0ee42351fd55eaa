import { type ReactNode, useState } from 'react'
import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { fitPlannedToDay } from '#core/schedule/planned-day-fit.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import type { Done } from '../../kit/DoneNotice.tsx'
import type { OperationSpec } from '../../kit/operations/run-operation.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { backOnDayLine, movedRideLine, skippedRideLine } from '../../parts/today/moved-ride.tsx'
import { backBesideRideLine, replacedByRideLine } from '../../parts/today/replaced-by-ride.tsx'
import type { HomeData } from './load-home.ts'
import { moveFailure, type TodayAction, type TodayOperations } from './today-failures.ts'

export interface DayActions {
  /** What the last of them did. */
  readonly done: Done | undefined
  moveToToday(row: ScheduledWorkout): void
  replace(row: ScheduledWorkout, ride: Ride): void
  skip(row: ScheduledWorkout): void
  /** The move dialog has put it there. */
  moved(row: ScheduledWorkout, to: Day): void
}

/** What the rider does with the planned rides of today. */
export function useDayActions(
  { run }: TodayOperations,
  { today, weeks }: Pick<HomeData, 'today' | 'weeks'>,
  reload: () => Promise<void>,
): DayActions {
  const { schedule, week } = usePlatform()
  const [done, setDone] = useState<Done & { readonly ofRide?: EntityId }>()
  const rides = weeks.flatMap(({ days }) => days).flatMap((day) => day.rides)
  const isRideGone = done?.ofRide !== undefined && !rides.some(({ id }) => id === done.ofRide)

  async function change(spec: OperationSpec<TodayAction>, work: () => Promise<void>): Promise<boolean> {
    const { ok } = await run(spec, async () => {
      await work()
      await reload()
    })
    return ok
  }

  async function undo(operation: string, work: () => Promise<void>, words?: ReactNode): Promise<void> {
    const spec = { key: 'undo', operation, failure: 'Couldn’t undo that' } as const
    if (await change(spec, work)) setDone(words === undefined ? undefined : { words })
  }

  function moved(row: ScheduledWorkout, to: Day): void {
    logFitAction(week, row.id, fitPlannedToDay(row, week.week.get()), 'moved')
    const moveBack = () => schedule.move(row.id, row.date)
    setDone({
      words: movedRideLine(row, to, today),
      undo: () => void undo('moveScheduledWorkout', moveBack, backOnDayLine(row, today)),
    })
  }

  return {
    done: isRideGone ? undefined : done,
    moved,
    async moveToToday(row) {
      const spec = { key: 'moveToToday', operation: 'moveScheduledWorkout', failure: moveFailure } as const
      if (await change(spec, () => schedule.move(row.id, today))) moved(row, today)
    },
    async replace(row, ride) {
      const spec = { key: 'replace', operation: 'replaceWithRide', failure: 'Couldn’t replace it' } as const
      if (await change(spec, () => schedule.replaceWithRide(row.id, ride.id))) {
        const undoReplace = () => schedule.undoReplace(row.id)
        setDone({
          ofRide: ride.id,
          words: replacedByRideLine(ride, row, today),
          undo: () => void undo('undoReplace', undoReplace, backBesideRideLine(ride, row, today)),
        })
      }
    },
    async skip(row) {
      const spec = {
        key: 'skipToday',
        operation: 'skipScheduled',
        failure: 'Couldn’t skip this ride',
      } as const
      if (!(await change(spec, () => schedule.skip(row.id)))) return
      const restore = () => schedule.restore(row.id)
      setDone({ words: skippedRideLine(row), undo: () => void undo('restoreScheduled', restore) })
    },
  }
}
