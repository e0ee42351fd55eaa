import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import type { RuleEvent, WeekSlot } from '#core/contract/records/athlete-records.ts'
import { flag, json, plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess } from '../database/sql-access.ts'

/** The rider's usual week, and the log of what the application showed and the rider answered. */
export interface WeekSlotStore {
  list(): Promise<readonly WeekSlot[]>
  put(slot: WeekSlot): Promise<void>
  remove(id: EntityId): Promise<void>
  logEvent(event: RuleEvent): Promise<void>
  /** From the instant on, oldest first. */
  events(since: Instant): Promise<readonly RuleEvent[]>
}

/** A slot as its table has it, with the way to work and back in columns of their own. */
type StoredSlot = Omit<WeekSlot, 'commute'> & {
  readonly commute?: boolean
  readonly commuteOut?: string
  readonly commuteBack?: string
}

const slots = recordTable<StoredSlot>('week_slot', {
  id: plain,
  weekday: plain,
  // older versions kept the time of day here
  kind: { ...plain, read: (column) => (column === 'off' ? 'off' : 'ride') },
  minutes: plain,
  eatBefore: plain,
  source: plain,
  editedAt: plain,
  learnedCount: plain,
  createdAt: plain,
  updatedAt: plain,
  commute: flag,
  commuteOut: plain,
  commuteBack: plain,
  longRide: plain,
})

const events = recordTable<RuleEvent>('rule_event', {
  id: plain,
  kind: plain,
  weekday: plain,
  inputs: json,
  action: plain,
  at: plain,
  createdAt: plain,
  updatedAt: plain,
})

export const readRuleEvent = events.get
export const putRuleEvent = events.put

export async function readWeekSlot(db: SqlAccess, id: EntityId): Promise<WeekSlot | undefined> {
  const slot = await slots.get(db, id)
  return slot && slotOf(slot)
}

export function putWeekSlot(db: SqlAccess, { commute, ...slot }: WeekSlot): Promise<void> {
  return slots.put(
    db,
    commute ? present({ ...slot, commute: true, commuteOut: commute.out, commuteBack: commute.back }) : slot,
  )
}

export function createWeekSlotStore(db: SqlAccess): WeekSlotStore {
  return {
    list: async () => (await slots.select(db, 'ORDER BY weekday, created_at, id')).map(slotOf),
    put: (slot) => putWeekSlot(db, slot),
    remove: (id) => db.execute('DELETE FROM week_slot WHERE id = ?', [id]),
    logEvent: (event) => putRuleEvent(db, event),
    events: (since) => events.select(db, 'WHERE at >= ? ORDER BY at, id', [since]),
  }
}

function slotOf({ commute, commuteOut, commuteBack, ...slot }: StoredSlot): WeekSlot {
  const hasCommute = commute || commuteOut !== undefined || commuteBack !== undefined
  return hasCommute ? { ...slot, commute: present({ out: commuteOut, back: commuteBack }) } : slot
}
