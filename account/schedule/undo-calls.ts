import type { Day, Instant } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import type { ServiceOf } from '#core/contract/account-calls.ts'
import type { HowUndone, PlanChange } from '#core/contract/records/goal-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { UndoResult } from '#core/contract/records/schedule-views.ts'
import { isDayFree, nearestFreeDay } from '#core/schedule/calendar/free-days.ts'
import { coversDay, type PlanCalendar } from '#core/schedule/calendar/plan-calendar.ts'
import { dayToGoBackTo, type UndoRefusal, undoChange } from '#core/schedule/calendar/undo-change.ts'
import type { CalendarAccess } from './calendar-access.ts'
import type { ScheduleStore } from './schedule-store.ts'
import { loadCalendar, saveCalendar } from './stored-calendar.ts'

/** Taking back what the application changed, one change or all of an occasion. */
type UndoCalls = Pick<ServiceOf<'schedule'>, 'undoChange' | 'undoGroup'>

interface UndoCallsOptions {
  readonly calendar: CalendarAccess
  ridesOn(day: Day): Promise<readonly Pick<Ride, 'createdAt'>[]>
}

export function createUndoCalls({ calendar, ridesOn }: UndoCallsOptions): UndoCalls {
  /**
   * Of the days that rides would go to, those on which the rider rode. One that was ridden on its old day before the
   * change was no ride in its place: it may have been begun and given up.
   */
  const riddenDays = async (changes: readonly PlanChange[], toDate?: Day) => {
    const today = calendar.today()
    const days = new Map<Day, Instant>([[today, '']])
    for (const change of changes) {
      const day = dayToGoBackTo(change)
      if (day) days.set(day, change.madeAt)
    }
    if (toDate) days.set(toDate, '')
    const ridden = new Set<Day>()
    for (const [day, since] of days) {
      if (day <= today && (await ridesOn(day)).some(({ createdAt }) => createdAt >= since)) ridden.add(day)
    }
    return ridden
  }

  return {
    async undoChange(id, { toDate, how = 'undo' } = {}) {
      const known = await calendar.read((store) => store.changes.get(id))
      const ridden = await riddenDays(known ? [known] : [], toDate)
      return calendar.change(async (store, at): Promise<UndoResult> => {
        const today = calendar.today()
        const change = await store.changes.get(id)
        if (!change) return { ok: false, why: 'gone' }
        if (change.undoneAt) return { ok: true, restored: [] }
        if (toDate && toDate < today) return { ok: false, why: 'passed' }
        const before = await loadFor(store, [change], today)
        const undone = undoChange(before, change, today, toDate)
        if (!undone.ok) return undone
        const backOn = dayToGoBackTo(change) && (toDate ?? dayToGoBackTo(change))
        if (backOn && !isDayFree(undone.calendar, backOn, undone.restored, ridden)) {
          return dayTaken(before, change, backOn, ridden, today)
        }
        await saveCalendar(store, before, undone.calendar, at)
        await store.changes.put(asUndone(change, how, at))
        return { ok: true, restored: undone.restored }
      })
    },

    async undoGroup(groupId) {
      const known = await calendar.read((store) => store.changes.ofGroup(groupId))
      const ridden = await riddenDays(known)
      return calendar.change(async (store, at): Promise<UndoResult> => {
        const today = calendar.today()
        const group = await store.changes.ofGroup(groupId)
        const made = group.filter(({ undoneAt }) => !undoneAt)
        const before = await loadFor(store, made, today)
        const { after, undone, restored, refusals } = undoAll(before, made, today)
        if (undone.length === 0) {
          if (made.length === 0 && group.length > 0) return { ok: true, restored: [] }
          return { ok: false, why: refusals.at(-1) ?? 'gone' }
        }
        for (const change of undone) {
          const backOn = dayToGoBackTo(change)
          if (!backOn || isDayFree(after, backOn, restored, ridden)) continue
          return dayTaken(before, change, backOn, ridden, today)
        }
        await saveCalendar(store, before, after, at)
        for (const change of undone) await store.changes.put(asUndone(change, 'undo_group', at))
        return { ok: true, restored }
      })
    },
  }
}

/** With the day that the ride could go to instead. */
function dayTaken(
  calendar: PlanCalendar,
  { scheduledId }: PlanChange,
  wanted: Day,
  ridden: ReadonlySet<Day>,
  today: Day,
): UndoResult {
  const row = calendar.rows.find(({ id }) => id === scheduledId)
  const freeDay = row && nearestFreeDay(calendar, row, wanted, ridden, today)
  const isOff = calendar.breaks.some((daysOff) => coversDay(daysOff, wanted)) || undefined
  return present({ ok: false, why: 'day_taken', freeDay, isOff } as const)
}

/** From the last one made to the first, each on what the later ones gave back. Those that can't be undone stay. */
function undoAll(before: PlanCalendar, made: readonly PlanChange[], today: Day) {
  let after = before
  const undone: PlanChange[] = []
  const restored = new Set<string>()
  const refusals: UndoRefusal[] = []
  for (const change of made.toReversed()) {
    const result = undoChange(after, change, today)
    if (!result.ok) {
      refusals.push(result.why)
      continue
    }
    after = result.calendar
    undone.push(change)
    for (const id of result.restored) restored.add(id)
  }
  return { after, undone, restored: [...restored], refusals }
}

function asUndone(change: PlanChange, undoHow: HowUndone, at: Instant): PlanChange {
  return { ...change, undoneAt: at, undoHow, updatedAt: at }
}

/** With the rows of the days that rides would go back to. */
function loadFor(store: ScheduleStore, changes: readonly PlanChange[], today: Day): Promise<PlanCalendar> {
  const days = changes.flatMap((change) => dayToGoBackTo(change) ?? [])
  return loadCalendar(store, today, {
    from: [today, ...days].toSorted()[0]!,
    scheduleIds: changes.flatMap(({ after }) => (after.plans ?? []).map(({ id }) => id)),
    rowIds: changes.flatMap(({ scheduledId }) => scheduledId ?? []),
  })
}
