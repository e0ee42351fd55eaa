import type { Day, Instant } from '#core/base/days.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { setChanged } from '#core/base/same-data.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { activeSchedule } from '#core/schedule/calendar/active-schedule.ts'
import type { ScheduleStore } from './schedule-store.ts'

/** How the operations of the schedule reach the calendar, so that the active plan always follows them. */
export interface CalendarAccess {
  readonly active: ReadableValue<PlanSchedule | undefined>
  load(): Promise<void>
  read<T>(work: (store: ScheduleStore) => Promise<T>): Promise<T>
  /**
   * One transaction, so that nothing else comes between the checks and the writes. What hangs on another store
   * has to be read before: it would wait for the transaction to end.
   */
  change<T>(work: (store: ScheduleStore, at: Instant) => Promise<T>): Promise<T>
  today(): Day
}

interface CalendarAccessOptions {
  readonly store: ScheduleStore
  readonly now: () => Instant
  readonly today: () => Day
}

export function createCalendarAccess({ store, now, today }: CalendarAccessOptions): CalendarAccess {
  const active = observable<PlanSchedule | undefined>(undefined)
  let activeOn: Day | undefined
  const follow = (schedules: readonly PlanSchedule[]) => {
    activeOn = today()
    setChanged(active, activeSchedule(schedules, activeOn))
  }
  const load = async () => follow(await store.schedules())

  return {
    active,
    load,
    today,
    async read(work) {
      // after midnight the next plan may have taken over
      if (activeOn !== today()) await load()
      return work(store)
    },
    async change(work) {
      const { result, schedules } = await store.transaction(async (rows) => ({
        result: await work(rows, now()),
        schedules: await rows.schedules(),
      }))
      follow(schedules)
      return result
    },
  }
}
