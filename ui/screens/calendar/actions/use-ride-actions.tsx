import { useState } from 'react'
import { formatRelativeDay } from '#core/base/day-words.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { MissedReason } from '#platform/rider/missed-ride-reasons.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { backOnDayLine, skippedRideLine } from '../../../parts/today/moved-ride.tsx'
import { backBesideRideLine, replacedByRideLine } from '../../../parts/today/replaced-by-ride.tsx'
import type { CalendarDesk } from './use-calendar-desk.ts'
import { type MoveActions, useMoveActions } from './use-move-actions.tsx'

export interface RideActions extends MoveActions {
  skip(row: ScheduledWorkout): Promise<void>
  restore(row: ScheduledWorkout): Promise<void>
  remove(row: ScheduledWorkout): Promise<void>
  /** The dialog has put it on the calendar. */
  added(row: ScheduledWorkout): void
  replace(row: ScheduledWorkout, ride: Ride): Promise<void>
  readonly replacingKey: EntityId | undefined
  readonly replaceFailed: { readonly key: EntityId; readonly message: string } | undefined
  answerWhy(row: ScheduledWorkout, reason: MissedReason): Promise<void>
}

/** What the rider does with single rides of the calendar. */
export function useRideActions(desk: CalendarDesk, reload: () => Promise<void>): RideActions {
  const { schedule, week } = usePlatform()
  const moves = useMoveActions(desk, reload)
  const { today, say, finish, during, close, clearNotice } = desk
  const { run } = desk.operations
  const [replacingKey, setReplacing] = useState<EntityId>()
  const [replaceFailed, setReplaceFailed] = useState<RideActions['replaceFailed']>()

  async function restore(row: ScheduledWorkout): Promise<void> {
    const spec = {
      key: 'status',
      operation: 'restoreScheduled',
      failure: 'Couldn’t restore this ride',
    } as const
    const work = run(spec, () => schedule.restore(row.id))
    const result = await during(row.date, work)
    if (!result.ok) return
    close()
    clearNotice()
    await reload()
  }

  async function putBack(row: ScheduledWorkout): Promise<void> {
    const spec = {
      key: 'moveWorkout',
      operation: 'putBackRide',
      failure: 'Couldn’t put this ride back',
    } as const
    const result = await run(spec, () => schedule.putBack(row.id))
    if (!result.ok) return
    say(backOnDayLine(row, today))
    await reload()
  }

  /** Also takes back a ride that was just added. */
  async function takeOff(row: ScheduledWorkout, failure: string): Promise<boolean> {
    const spec = { key: 'moveWorkout', operation: 'removeRide', failure } as const
    return (await run(spec, () => schedule.removeRide(row.id))).ok
  }

  const offWords = ({ name, date }: ScheduledWorkout) => (
    <>
      <em>{name}</em> is off your calendar for {formatRelativeDay(date, today)}.
    </>
  )

  async function undoAdd(row: ScheduledWorkout): Promise<void> {
    if (!(await takeOff(row, 'Couldn’t undo that'))) return
    say(offWords(row))
    await reload()
  }

  async function undoReplace(row: ScheduledWorkout, ride: Ride): Promise<void> {
    // no entry is there to show the failure
    const place = { key: 'replace', errorSlot: 'undoReplace' } as const
    const spec = { ...place, operation: 'undoReplace', failure: 'Couldn’t undo that' } as const
    const result = await run(spec, () => schedule.undoReplace(row.id))
    if (!result.ok) return
    say(backBesideRideLine(ride, row, today))
    await reload()
  }

  return {
    ...moves,
    restore,
    async skip(row) {
      const spec = { key: 'status', operation: 'skipScheduled', failure: 'Couldn’t skip this ride' } as const
      const work = run(spec, () => schedule.skip(row.id))
      const result = await during(row.date, work)
      if (!result.ok) return
      finish(skippedRideLine(row), () => void restore(row))
      await reload()
    },
    async remove(row) {
      if (!(await takeOff(row, 'Couldn’t remove this ride'))) return
      finish(offWords(row), () => void putBack(row))
      await reload()
    },
    added(row) {
      finish(
        <>
          <em>{row.name}</em> is on your calendar for {formatRelativeDay(row.date, today)}.
        </>,
        () => void undoAdd(row),
      )
      void reload()
    },
    replacingKey,
    replaceFailed,
    async replace(row, ride) {
      setReplacing(row.id)
      setReplaceFailed(undefined)
      const spec = { key: 'replace', operation: 'replaceWithRide', failure: 'Couldn’t replace it' } as const
      const result = await run(spec, () => schedule.replaceWithRide(row.id, ride.id))
      setReplacing(undefined)
      if (!result.ok) {
        setReplaceFailed({ key: row.id, message: result.message })
        return
      }
      finish(replacedByRideLine(ride, row, today), () => void undoReplace(row, ride))
      await reload()
    },
    async answerWhy(row, reason) {
      const spec = { key: 'why', operation: 'answerMissed', failure: 'Couldn’t save your answer' } as const
      const work = run(spec, () => week.answerMissed(row, reason))
      await during(row.date, work)
    },
  }
}
