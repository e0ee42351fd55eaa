import { compareText } from '#core/base/compare-text.ts'
import { type Day, instantOf, parseDay, weekdayOf } from '#core/base/days.ts'
import { type EntityId, idFromKey, newId } from '#core/base/ids.ts'
import { orLog } from '#core/base/or-log.ts'
import { isSameData } from '#core/base/same-data.ts'
import type { RuleEvent, WeekSettings, WeekSlot } from '#core/contract/records/athlete-records.ts'
import { applyDayChange, type DayChange, dayValueOf } from '#core/schedule/day-change.ts'
import { isProposedSlot, slotsToConfirm } from '#core/schedule/rhythm/slots-to-confirm.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'
import type { MissedReason } from './missed-ride-reasons.ts'
import type { RuleEntry } from './rule-log.ts'
import { newDay, switchedSlots } from './week-days.ts'
import { createWeekReader, type WeekCells, type WeekReaderOptions } from './week-reader.ts'

/** The rider's usual week, and what was asked and answered about it. */
export interface WeekStore extends WeekCells {
  /** The changes of one sitting are told as one. */
  setDay(weekday: number, change: DayChange, sitting?: EntityId): Promise<void>
  clearDay(weekday: number, sitting?: EntityId): Promise<void>
  /** What the rider eats before every ride. */
  setEating(value: NonNullable<WeekSlot['eatBefore']>): Promise<void>
  /** Makes what was learned the rider's own week, and answers the weekdays that this concerned. */
  confirm(): Promise<readonly number[]>
  /** The index picks one of the readings of a day that disagree. */
  respond(proposal: WeekQuestion, answer: 'switch' | 'keep', index?: number): Promise<void>
  setProfile(patch: WeekSettings): Promise<void>
  answerMissed(row: PlannedRow, reason: MissedReason): Promise<void>
  /** Without a day, the ride is back on its own: the rider took the move back. */
  logMissedMove(row: PlannedRow, to?: Day): Promise<void>
  logFit(fit: LoggedFit): Promise<void>
  reload(): Promise<void>
  /** What the rider decided, newest first. */
  decisions(): Promise<readonly RuleEvent[]>
}

interface PlannedRow {
  readonly id: EntityId
  readonly date: Day
}

/** What the rider did with a planned ride that is longer than its day has room for. */
export interface LoggedFit {
  readonly scheduledWorkoutId: EntityId
  readonly slotMinutes: number
  readonly plannedSeconds: number
  readonly action: 'swapped' | 'ridden_anyway' | 'moved'
}

export function createWeekStore(options: WeekReaderOptions): WeekStore {
  const { riderId, access, now } = options
  const { cells, inTurn, reload, followChange, changeProfile, log } = createWeekReader(options)
  const save = (slot: WeekSlot) => access.put({ ...slot, updatedAt: instantOf(now()) })

  async function logDay(
    weekday: number,
    before: WeekSlot | undefined,
    after: WeekSlot | undefined,
    sitting = newId('scheduleSitting', now()),
  ): Promise<void> {
    const [from, to] = [dayValueOf(before), dayValueOf(after)]
    if (from === to) return
    const entry: RuleEntry = { kind: 'schedule.day', action: 'set', weekday, inputs: { from, to, sitting } }
    await orLog(log(entry), '[week] could not log the day changed')
  }

  /** The same on every device of the rider, so that one answer given twice is one entry. */
  const missedId = (action: 'answered' | 'moved', { id, date }: PlannedRow) =>
    idFromKey('ruleEvent', `${riderId}|missed|${action}|${id}`, parseDay(date))

  return {
    ...cells,
    setDay: (weekday, change, sitting) =>
      inTurn(async () => {
        const slots = await access.list()
        const before = weekSlotOf(slots, weekday)
        const slot = applyDayChange(before ?? newDay(weekday, slots, now()), change)
        // a day that was learned becomes the rider's own, also as it is
        if (before && before.source !== 'learned' && isSameDay(before, slot)) return
        const { learnedCount: _, ...own } = slot
        await save({ ...own, source: 'asked', editedAt: instantOf(now()) })
        await logDay(weekday, before, slot, sitting)
        await followChange()
      }),
    clearDay: (weekday, sitting) =>
      inTurn(async () => {
        const slots = await access.list()
        for (const slot of slots.filter((each) => each.weekday === weekday)) await access.remove(slot.id)
        await logDay(weekday, weekSlotOf(slots, weekday), undefined, sitting)
        await followChange()
      }),
    setEating: (eatBefore) =>
      inTurn(async () => {
        const rideDays = (await access.list()).filter((slot) => slot.kind === 'ride')
        for (const slot of rideDays) if (slot.eatBefore !== eatBefore) await save({ ...slot, eatBefore })
        await followChange()
      }),
    confirm: () =>
      inTurn(async () => {
        const nowMs = now()
        const slots = slotsToConfirm(await access.list(), cells.readings.get(), nowMs)
        for (const slot of slots) {
          const id = isProposedSlot(slot) ? newId('weekSlot', nowMs) : slot.id
          await save({ ...slot, id, source: 'confirmed' })
        }
        if (slots.length > 0) {
          const wakeSource = cells.nightCount.get() > 0 ? ({ wakeSource: 'eight_sleep' } as const) : {}
          await changeProfile({ learnedAt: instantOf(nowMs), ...wakeSource })
        }
        await followChange()
        return slots.map((slot) => slot.weekday)
      }),
    respond: (proposal, answer, index = 0) =>
      inTurn(async () => {
        const { kind, weekday, inputs, answers } = proposal
        const chosen = kind === 'week.disagree' && answer === 'switch' ? answers?.[index] : undefined
        if (answer === 'switch') {
          for (const slot of switchedSlots(proposal, chosen, await access.list(), now())) await save(slot)
        }
        await log({
          kind,
          weekday,
          inputs: chosen ? { ...inputs, chose: chosen.judge } : inputs,
          action: answer === 'switch' ? 'switched' : 'kept',
        })
        await followChange()
      }),
    setProfile: (patch) => inTurn(() => changeProfile(patch)),
    answerMissed: (row, reason) =>
      inTurn(async () => {
        const inputs = { scheduledWorkoutId: row.id, date: row.date, reason }
        const weekday = weekdayOf(row.date)
        await log(
          { kind: 'plan.missed', action: 'answered', weekday, inputs },
          await missedId('answered', row),
        )
        await followChange()
      }),
    logMissedMove: (row, to) =>
      inTurn(async () => {
        const inputs = { scheduledWorkoutId: row.id, date: row.date, ...(to ? { to } : {}) }
        const action = to ? 'moved' : 'undone'
        await log({ kind: 'plan.missed', action, inputs }, await missedId('moved', row))
      }),
    logFit: ({ action, ...inputs }) =>
      inTurn(async () => {
        await log({ kind: 'plan.fit', action, inputs })
      }),
    reload,
    async decisions() {
      const events = await access.events('1970-01-01T00:00:00.000Z')
      return events
        .filter(({ action }) => !['shown', 'expired', 'set'].includes(action))
        .sort((a, b) => compareText(b.at, a.at))
    },
  }
}

function isSameDay(a: WeekSlot, b: WeekSlot): boolean {
  const told = ({ kind, minutes, eatBefore, longRide, commute }: WeekSlot) => {
    return { kind, minutes, eatBefore, longRide, commute }
  }
  return isSameData(told(a), told(b))
}
