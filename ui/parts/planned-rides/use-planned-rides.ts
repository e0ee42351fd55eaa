import { type ReactNode, useEffect, useState } from 'react'
import { atEveryMidnight } from '#core/base/at-midnight.ts'
import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { orLog } from '#core/base/or-log.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'
import { upcomingDayFit } from '#core/schedule/planned-day-fit.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import type { Done } from '../../kit/DoneNotice.tsx'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import type { OperationSpec } from '../../kit/operations/run-operation.ts'
import type { OperationRunner } from '../../kit/operations/use-operations.ts'
import { usePlatform } from '../services/use-platform.tsx'
import {
  addedRideLine,
  backBesideRideLine,
  backOnDayLine,
  movedRideLine,
  offCalendarLine,
  replacedByRideLine,
  skippedRideLine,
} from './done-lines.tsx'

/** `undo`: of any of the others, from the notice that tells it. */
export type PlannedRideAction = 'status' | 'moveWorkout' | 'replace' | 'undo'

export interface PlannedRideDone extends Done {
  /** The ride that counts for the planned one. */
  readonly ofRide?: EntityId
}

/** What the rider's last action did, for the screen's notice. */
export function useLastDone({ dismiss }: Pick<OperationRunner<'undo'>, 'dismiss'>, first?: PlannedRideDone) {
  const [done, setDone] = useState(first)
  const clock = useClock()
  // on the next day its “tomorrow” is another, and Undo would put a ride into the past
  useEffect(() => atEveryMidnight(clock, () => setDone(undefined)), [clock])
  const tell = (next: PlannedRideDone | undefined) => {
    // why the one before could not be undone says nothing about this
    dismiss('undo')
    setDone(next)
  }
  return [done, tell] as const
}

/** What is still to be told: nothing can be taken back of a ride that was deleted since. */
export function standingDone(
  done: PlannedRideDone | undefined,
  weeks: readonly CalendarWeek[],
): PlannedRideDone | undefined {
  const rides = weeks.flatMap(({ days }) => days).flatMap((day) => day.rides)
  return done?.ofRide === undefined || rides.some(({ id }) => id === done.ofRide) ? done : undefined
}

interface PlannedRidesOptions {
  readonly operations: Pick<OperationRunner<PlannedRideAction>, 'run'>
  readonly today: Day
  readonly moveFailure: string
  readonly reload: () => Promise<void>
  /** Says what was done; nothing where the calendar says it. */
  readonly tell: (done: PlannedRideDone | undefined) => void
}

export interface PlannedRides {
  skip(row: ScheduledWorkout): Promise<void>
  /** Plans a skipped ride again. */
  restore(row: ScheduledWorkout): Promise<void>
  move(row: ScheduledWorkout, to: Day): Promise<void>
  /** A dialog has put it there. */
  moved(row: ScheduledWorkout, to: Day): void
  remove(row: ScheduledWorkout): Promise<void>
  /** A dialog has put it on the calendar. */
  added(row: ScheduledWorkout): void
  /** Lets a ride count for the planned one. */
  replace(row: ScheduledWorkout, ride: Ride): Promise<void>
}

/** What the rider does with single planned rides, each with its way back. */
export function usePlannedRides(options: PlannedRidesOptions): PlannedRides {
  const { operations, today, moveFailure, reload, tell } = options
  const { schedule, week } = usePlatform()

  /** It is told once the calendar shows it. */
  async function act(
    spec: OperationSpec<PlannedRideAction>,
    work: () => Promise<unknown>,
    done?: PlannedRideDone,
  ): Promise<boolean> {
    const { ok } = await operations.run(spec, async () => {
      await work()
      await reload()
    })
    if (ok) tell(done)
    return ok
  }

  const undo =
    (spec: Pick<OperationSpec, 'operation' | 'failure'>, work: () => Promise<unknown>, words?: ReactNode) =>
    () =>
      void act({ ...spec, key: 'undo' }, work, words === undefined ? undefined : { words })

  const moving = { operation: 'moveScheduledWorkout', failure: moveFailure }
  const restoring = { operation: 'restoreScheduled', failure: 'Couldn’t restore this ride' }

  const movedDone = (row: ScheduledWorkout, to: Day): PlannedRideDone => ({
    words: movedRideLine(row, to, today),
    undo: undo(
      moving,
      async () => {
        await schedule.move(row.id, row.date)
        if (row.status === 'skipped') await schedule.skip(row.id)
        logMissedMove(row)
      },
      backOnDayLine(row, today),
    ),
  })

  function logMove(row: ScheduledWorkout, to: Day): void {
    logFitAction(week, row.id, upcomingDayFit(row, today, week.week.get()), 'moved')
    logMissedMove(row, to)
  }

  function logMissedMove(row: ScheduledWorkout, to?: Day): void {
    if (row.date >= today) return
    void orLog(week.logMissedMove(row, to), `[week] could not log where the missed ride ${row.id} went`)
  }

  return {
    async skip(row) {
      const spec = { key: 'status', operation: 'skipScheduled', failure: 'Couldn’t skip this ride' } as const
      await act(spec, () => schedule.skip(row.id), {
        words: skippedRideLine(row),
        undo: undo(restoring, () => schedule.restore(row.id)),
      })
    },
    async restore(row) {
      await act({ ...restoring, key: 'status' }, () => schedule.restore(row.id))
    },
    async move(row, to) {
      const work = () => schedule.move(row.id, to)
      if (await act({ ...moving, key: 'moveWorkout' }, work, movedDone(row, to))) logMove(row, to)
    },
    moved(row, to) {
      logMove(row, to)
      tell(movedDone(row, to))
      void reload()
    },
    async remove(row) {
      const spec = {
        key: 'moveWorkout',
        operation: 'removeRide',
        failure: 'Couldn’t remove this ride',
      } as const
      const puttingBack = { operation: 'putBackRide', failure: 'Couldn’t put this ride back' }
      await act(spec, () => schedule.removeRide(row.id), {
        words: offCalendarLine(row, today),
        undo: undo(puttingBack, () => schedule.putBack(row.id), backOnDayLine(row, today)),
      })
    },
    added(row) {
      const removing = { operation: 'removeRide', failure: 'Couldn’t undo that' }
      tell({
        words: addedRideLine(row, today),
        undo: undo(removing, () => schedule.removeRide(row.id), offCalendarLine(row, today)),
      })
      void reload()
    },
    async replace(row, ride) {
      const spec = { key: 'replace', operation: 'replaceWithRide', failure: 'Couldn’t replace it' } as const
      const undoing = { operation: 'undoReplace', failure: 'Couldn’t undo that' }
      await act(spec, () => schedule.replaceWithRide(row.id, ride.id), {
        ofRide: ride.id,
        words: replacedByRideLine(ride, row, today),
        undo: undo(undoing, () => schedule.undoReplace(row.id), backBesideRideLine(ride, row, today)),
      })
    },
  }
}
