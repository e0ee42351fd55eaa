import { useState } from 'react'
import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { CalendarBreak, ScheduledWorkout } from '#core/contract/calendar-records.ts'
import type { Ride } from '#core/contract/ride-records.ts'
import type { Workout } from '#core/contract/workout-records.ts'
import { upcomingDayFit } from '#core/schedule/planned-day-fit.ts'
import { formatOnDay, formatRelativeDay } from '#core/words/days.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import type { MissedReason } from '#platform/rider/missed-answers.ts'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'
import type { StartRide } from '../../kit/hooks/use-start-ride.ts'
import { backBesideRideLine, replacedByRideLine } from '../../kit/today/replaced-by-ride.tsx'
import { useActionRecorder } from '../../kit/usage/use-recorders.ts'
import type { CalendarDesk } from './use-calendar-desk.ts'

export interface RideActions {
  skip(row: ScheduledWorkout): Promise<void>
  restore(row: ScheduledWorkout): Promise<void>
  /** Dragged to another day. */
  drop(row: ScheduledWorkout, to: Day): void
  /** The move dialog has put it there. */
  moved(row: ScheduledWorkout, to: Day): void
  /** A missed ride goes to another day: that is remembered for the rules of the plan. */
  makeUp(row: ScheduledWorkout, to: Day): Promise<void>
  remove(row: ScheduledWorkout): Promise<void>
  added(row: ScheduledWorkout): void
  replace(row: ScheduledWorkout, ride: Ride): Promise<void>
  readonly replacingKey: EntityId | undefined
  readonly replaceFailed: { readonly key: EntityId; readonly message: string } | undefined
  /** Puts it on today first. */
  ride(row: ScheduledWorkout, workout: Workout): Promise<void>
  moveBreak(planBreak: CalendarBreak, start: Day, end: Day): Promise<void>
  answerWhy(row: ScheduledWorkout, reason: MissedReason): Promise<void>
}

const moveSpec = {
  key: 'moveWorkout',
  operation: 'moveScheduledWorkout',
  failure: "Couldn't move this ride",
} as const

/** What the rider does with single rides of the calendar. */
export function useRideActions(
  desk: CalendarDesk,
  reload: () => Promise<void>,
  onRide: StartRide | undefined,
): RideActions {
  const { schedule, week } = usePlatform()
  const { today, say, finish, during, close, clearNotice } = desk
  const { run } = desk.operations
  const record = useActionRecorder()
  const [replacingKey, setReplacing] = useState<EntityId>()
  const [replaceFailed, setReplaceFailed] = useState<RideActions['replaceFailed']>()

  async function restore(row: ScheduledWorkout): Promise<void> {
    const spec = { key: 'status', operation: 'restoreScheduled', failure: "Couldn't restore this ride" }
    const result = await during(
      row.date,
      run(spec, () => schedule.restore(row.id)),
    )
    if (!result.ok) return
    close()
    clearNotice()
    await reload()
  }

  async function moveBack({ id, name, date }: ScheduledWorkout): Promise<void> {
    const result = await run(moveSpec, () => schedule.move(id, date))
    if (!result.ok) return
    say(
      <>
        <em>{name}</em> is back {formatOnDay(date, today)}.
      </>,
    )
    await reload()
  }

  function moved(row: ScheduledWorkout, to: Day): void {
    logFitAction(week, row.id, upcomingDayFit({ ...row, date: to }, today, week.week.get()), 'moved')
    finish(
      <>
        <em>{row.name}</em> moved to {formatRelativeDay(to, today)}.
      </>,
      () => void moveBack(row),
    )
    void reload()
  }

  async function move(row: ScheduledWorkout, to: Day): Promise<void> {
    const result = await during(
      row.date,
      run(moveSpec, () => schedule.move(row.id, to)),
    )
    if (result.ok) moved(row, to)
  }

  function logMissedMove(row: ScheduledWorkout, to: Day): void {
    week
      .logMissedMove(row, to)
      .catch((error) => console.error(`[week] could not log the day ${row.id} went to`, error))
  }

  async function putBack({ id, name, date }: ScheduledWorkout): Promise<void> {
    const spec = { key: 'moveWorkout', operation: 'putBackRide', failure: "Couldn't put this ride back" }
    const result = await run(spec, () => schedule.putBack(id))
    if (!result.ok) return
    say(
      <>
        <em>{name}</em> is back {formatOnDay(date, today)}.
      </>,
    )
    await reload()
  }

  /** Also takes back a ride that was just added. */
  async function takeOff(row: ScheduledWorkout, failure: string): Promise<boolean> {
    const spec = { key: 'moveWorkout', operation: 'removeRide', failure }
    return (await run(spec, () => schedule.removeRide(row.id))).ok
  }

  const offWords = ({ name, date }: ScheduledWorkout) => (
    <>
      <em>{name}</em> is off your calendar for {formatRelativeDay(date, today)}.
    </>
  )

  async function undoReplace(row: ScheduledWorkout, ride: Ride): Promise<void> {
    const spec = { key: 'replace', operation: 'undoReplace', failure: "Couldn't undo that" }
    const result = await run(spec, () => schedule.undoReplace(row.id))
    if (result.ok) {
      say(backBesideRideLine(ride, row, today))
      await reload()
    } else {
      say(result.message)
    }
  }

  return {
    replacingKey,
    replaceFailed,
    restore,
    drop(row, to) {
      record('move-workout', { id: row.id, from: row.date, to }, 'calendar', { control: 'drag' })
      void move(row, to)
    },
    async skip(row) {
      const spec = { key: 'status', operation: 'skipScheduled', failure: "Couldn't skip this ride" }
      const result = await during(
        row.date,
        run(spec, () => schedule.skip(row.id)),
      )
      if (!result.ok) return
      finish(
        <>
          <em>{row.name}</em> skipped.
        </>,
        () => void restore(row),
      )
      await reload()
    },
    moved(row, to) {
      if (row.date < today) logMissedMove(row, to)
      moved(row, to)
    },
    makeUp(row, to) {
      if (row.date < today) logMissedMove(row, to)
      return move(row, to)
    },
    async remove(row) {
      if (!(await takeOff(row, "Couldn't remove this ride"))) return
      finish(offWords(row), () => void putBack(row))
      await reload()
    },
    added(row) {
      finish(
        <>
          <em>{row.name}</em> is on your calendar for {formatRelativeDay(row.date, today)}.
        </>,
        async () => {
          if (!(await takeOff(row, "Couldn't undo that"))) return
          say(offWords(row))
          await reload()
        },
      )
      void reload()
    },
    async replace(row, ride) {
      setReplacing(row.id)
      setReplaceFailed(undefined)
      const spec = { key: 'replace', operation: 'replaceWithRide', failure: "Couldn't replace it" }
      const result = await run(spec, () => schedule.replaceWithRide(row.id, ride.id))
      setReplacing(undefined)
      if (!result.ok) {
        setReplaceFailed({ key: row.id, message: result.message })
        return
      }
      finish(replacedByRideLine(ride, row, today), () => void undoReplace(row, ride))
      await reload()
    },
    async ride(row, workout) {
      if (row.date > today) {
        const result = await run(moveSpec, () => schedule.move(row.id, today))
        if (!result.ok) return
      }
      close()
      onRide?.(workout, row.id)
    },
    async moveBreak({ id: breakId, name }, start, end) {
      const spec = { key: 'moveBreak', operation: 'moveBreak', failure: "Couldn't move the days off" }
      const result = await run(spec, () => schedule.moveBreak({ breakId, name, start, end }))
      if (result.ok) await reload()
    },
    async answerWhy(row, reason) {
      const spec = { key: 'why', operation: 'answerMissed', failure: "Couldn't save your answer" }
      await during(
        row.date,
        run(spec, () => week.answerMissed(row, reason)),
      )
    },
  }
}
