import { compareText } from '#core/base/compare-text.ts'
import { groupBy } from '#core/base/group-by.ts'
import type { RuleEvent } from '#core/contract/records/athlete-records.ts'
import { type ChangedDay, type ChangeRecord, type DayValue, isSameMoment } from './change-record.ts'

interface LoggedDay extends ChangedDay {
  readonly event: RuleEvent
}

/** What the rider changed about their week in one go is one change, from how it was to how it became. */
export function dayChanges(events: readonly RuleEvent[]): ChangeRecord[] {
  const logged = events
    .flatMap(loggedDay)
    .sort((a, b) => compareText(a.event.at, b.event.at) || compareText(a.event.id, b.event.id))
  return goesOf(logged).flatMap((go) => {
    const last = go.at(-1)?.event
    const days = [...groupBy(go, (day) => day.weekday)]
      .map(([weekday, own]) => ({ weekday, from: own[0]!.from, to: own.at(-1)!.to }))
      .filter(({ from, to }) => from !== to)
      .sort((a, b) => a.weekday - b.weekday)
    return last && days.length > 0
      ? [{ id: last.id, at: last.at, kind: 'scheduleChanged' as const, days }]
      : []
  })
}

function loggedDay(event: RuleEvent): LoggedDay[] {
  const { kind, action, weekday, inputs } = event
  if (kind !== 'schedule.day' || action !== 'set' || weekday === undefined) return []
  const { from, to } = inputs
  return isDayValue(from) && isDayValue(to) ? [{ weekday, from, to, event }] : []
}

function goesOf(logged: readonly LoggedDay[]): LoggedDay[][] {
  const goes: LoggedDay[][] = []
  const current = new Map<string | number, LoggedDay[]>()
  for (const day of logged) {
    const { sitting } = day.event.inputs
    const key = typeof sitting === 'string' && sitting ? sitting : day.weekday
    const go = current.get(key)
    if (go && (key === sitting || isSameMoment(go[0]!.event.at, day.event.at))) {
      go.push(day)
      continue
    }
    const next = [day]
    current.set(key, next)
    goes.push(next)
  }
  return goes
}

function isDayValue(value: unknown): value is DayValue {
  return (
    value === 'ride' ||
    value === 'off' ||
    value === 'unset' ||
    (typeof value === 'number' && Number.isInteger(value) && value > 0)
  )
}
