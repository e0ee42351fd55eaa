import { compareText } from '#core/base/compare-text.ts'
import { addDays, type Day, instantOf, localDateOf, parseDay, weekdayOf } from '#core/base/days.ts'
import { type EntityId, idFromKey, newId } from '#core/base/ids.ts'
import { observable, type ReadableValue, type Unsubscribe } from '#core/base/observable-value.ts'
import { isSameData, setChanged } from '#core/base/same-data.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import { sharedRun } from '#core/base/shared-run.ts'
import type { RuleEvent, WeekSettings, WeekSlot } from '#core/contract/athlete-records.ts'
import { athleteSettingKeys } from '#core/contract/athlete-settings.ts'
import type { RideHistoryEntry } from '#core/contract/ride-views.ts'
import { applyDayChange, type DayChange, dayValueOf } from '#core/schedule/day-change.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'
import type { WeekAccess } from '../account-areas.ts'
import type { PageServices, SettingsAccess } from '../services-record.ts'
import { type MissedAnswer, type MissedReason, missedAnswersFrom } from './missed-answers.ts'
import { weekSettingsRecord } from './rider-records.ts'
import { type RuleEntry, ruleEventOf } from './rule-log.ts'

/** The rider's usual week, and what was asked and answered about it. */
export interface WeekStore {
  readonly week: ReadableValue<readonly WeekSlot[]>
  readonly loaded: ReadableValue<boolean>
  /** Why the last reading failed, in words for the rider. */
  readonly loadError: ReadableValue<string | undefined>
  readonly profile: ReadableValue<WeekSettings>
  readonly history: ReadableValue<readonly RideHistoryEntry[]>
  readonly nightCount: ReadableValue<number>
  readonly missed: ReadableValue<readonly MissedAnswer[]>
  /** The changes of one sitting are told as one. */
  setDay(weekday: number, change: DayChange, sitting?: EntityId): Promise<void>
  clearDay(weekday: number, sitting?: EntityId): Promise<void>
  /** What the rider eats before every ride. */
  setEating(value: NonNullable<WeekSlot['eatBefore']>): Promise<void>
  setProfile(patch: WeekSettings): Promise<void>
  answerMissed(row: PlannedRow, reason: MissedReason): Promise<void>
  logMissedMove(row: PlannedRow, to: Day): Promise<void>
  logFit(fit: LoggedFit): Promise<void>
  reload(): Promise<void>
  /** What the rider decided, newest first. */
  decisions(): Promise<readonly RuleEvent[]>
}

export interface PlannedRow {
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

export interface WeekStoreOptions {
  readonly now?: () => number
  readonly riderId: string
  readonly access: WeekAccess
  readonly rides: Pick<PageServices['rides'], 'history' | 'version'>
  readonly storage: SettingsAccess
  /** Keeps the rider's time zone for the server. */
  readonly rememberZone?: (zone: string) => Promise<void>
  readonly timeZone?: string
  /** Hears of a week that changed elsewhere. */
  readonly onExternalChange?: (listener: () => void) => Unsubscribe
}

const logDays = 366
const longestCause = 160

export function createWeekStore(options: WeekStoreOptions): WeekStore {
  const { riderId, access, rides, storage, rememberZone, onExternalChange, now = Date.now } = options
  const { timeZone = Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC' } = options
  const week = observable<readonly WeekSlot[]>([])
  const loaded = observable(false)
  const loadError = observable<string | undefined>(undefined)
  const profile = observable<WeekSettings>({})
  const history = observable<readonly RideHistoryEntry[]>([])
  const nightCount = observable(0)
  const missed = observable<readonly MissedAnswer[]>([])
  const inTurn = serialQueue()
  const today = () => localDateOf(now())

  async function load(): Promise<void> {
    const [ridden, nights, settings] = await Promise.all([
      rides.history(),
      access.nights(),
      weekSettingsRecord.read(storage),
      readLog(),
    ])
    setChanged(history, ridden)
    setChanged(nightCount, nights.total)
    setChanged(profile, settings)
    loadError.set(undefined)
    loaded.set(true)
    await inBackground('keep the zone', keepZone)
  }

  async function readLog(): Promise<void> {
    const [slots, events] = await Promise.all([
      access.list(),
      access.events(`${addDays(today(), -logDays)}T00:00:00.000Z`),
    ])
    setChanged(week, slots)
    setChanged(missed, missedAnswersFrom(events))
  }

  async function keepZone(): Promise<void> {
    if (!rememberZone || (await storage.getSetting(athleteSettingKeys.zone)) === timeZone) return
    await rememberZone(timeZone)
  }

  const reload = sharedRun(inTurn, () =>
    load().catch((error) => {
      console.error('[week] could not read the week', error)
      loadError.set(loadErrorWords(error))
    }),
  )
  void reload()
  rides.version.subscribe(reload)
  onExternalChange?.(reload)

  const save = (slot: WeekSlot) => access.put({ ...slot, updatedAt: instantOf(now()) })
  const log = (entry: RuleEntry, id?: EntityId) => access.logEvent(ruleEventOf(entry, now(), id))

  async function logDay(
    weekday: number,
    before: WeekSlot | undefined,
    after: WeekSlot | undefined,
    sitting = newId('scheduleSitting', now()),
  ): Promise<void> {
    const [from, to] = [dayValueOf(before), dayValueOf(after)]
    if (from === to) return
    const entry: RuleEntry = { kind: 'schedule.day', action: 'set', weekday, inputs: { from, to, sitting } }
    await inBackground('log the day changed', () => log(entry))
  }

  /** The same on every device of the rider, so that one answer given twice is one entry. */
  const missedId = (action: 'answered' | 'moved', { id, date }: PlannedRow) =>
    idFromKey('ruleEvent', `${riderId}|missed|${action}|${id}`, parseDay(date))

  return {
    week,
    loaded,
    loadError,
    profile,
    history,
    nightCount,
    missed,
    setDay: (weekday, change, sitting) =>
      inTurn(async () => {
        const slots = await access.list()
        const before = weekSlotOf(slots, weekday)
        const slot = applyDayChange(before ?? newDay(weekday, slots, now()), change)
        if (before && isSameDay(before, slot)) return
        const { learnedCount: _, ...own } = slot
        await save({ ...own, source: 'asked', editedAt: instantOf(now()) })
        await logDay(weekday, before, slot, sitting)
        await readLog()
      }),
    clearDay: (weekday, sitting) =>
      inTurn(async () => {
        const slots = await access.list()
        for (const slot of slots.filter((each) => each.weekday === weekday)) await access.remove(slot.id)
        await logDay(weekday, weekSlotOf(slots, weekday), undefined, sitting)
        await readLog()
      }),
    setEating: (eatBefore) =>
      inTurn(async () => {
        const rideDays = (await access.list()).filter((slot) => slot.kind === 'ride')
        for (const slot of rideDays) if (slot.eatBefore !== eatBefore) await save({ ...slot, eatBefore })
        await readLog()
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
        await readLog()
      }),
    logMissedMove: (row, to) =>
      inTurn(async () => {
        const inputs = { scheduledWorkoutId: row.id, date: row.date, to }
        await log({ kind: 'plan.missed', action: 'moved', inputs }, await missedId('moved', row))
      }),
    logFit: ({ action, ...inputs }) => inTurn(() => log({ kind: 'plan.fit', action, inputs })),
    reload,
    async decisions() {
      const events = await access.events('1970-01-01T00:00:00.000Z')
      return events
        .filter(({ action }) => !['shown', 'expired', 'set'].includes(action))
        .sort((a, b) => compareText(b.at, a.at))
    },
  }

  async function changeProfile(patch: WeekSettings): Promise<void> {
    const next = { ...(await weekSettingsRecord.read(storage)), ...patch }
    await weekSettingsRecord.write(storage, next)
    setChanged(profile, next)
  }
}

/** What the rider is not waiting for is logged when it fails, and stops nothing. */
async function inBackground(what: string, work: () => Promise<void>): Promise<void> {
  await work().catch((error) => console.error(`[week] could not ${what}`, error))
}

function newDay(weekday: number, slots: readonly WeekSlot[], nowMs: number): WeekSlot {
  const at = instantOf(nowMs)
  const eatBefore = slots.find((slot) => slot.kind === 'ride' && slot.eatBefore)?.eatBefore
  return {
    id: newId('weekSlot', nowMs),
    weekday,
    kind: 'ride',
    source: 'asked',
    ...(eatBefore ? { eatBefore } : {}),
    createdAt: at,
    updatedAt: at,
  }
}

function isSameDay(a: WeekSlot, b: WeekSlot): boolean {
  const told = ({ kind, minutes, eatBefore, longRide, commute }: WeekSlot) => {
    return { kind, minutes, eatBefore, longRide, commute }
  }
  return isSameData(told(a), told(b))
}

function loadErrorWords(error: unknown): string {
  const cause = error instanceof Error ? error.message.trim() : ''
  const shown = cause.length > longestCause ? `${cause.slice(0, longestCause - 3)}...` : cause
  return shown ? `Couldn't load your week: ${shown}` : "Couldn't load your week."
}
