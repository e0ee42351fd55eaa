import { expect, it } from 'vitest'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { WeekdayReading } from '#core/schedule/rhythm/weekday-reading.ts'
import { scheduleSourceClause, slotEvidenceWords, slotStateWords } from './slot-evidence.ts'

const at = '2026-01-01T00:00:00.000Z'
const slot = (weekday: number, kind: WeekSlot['kind'] = 'ride'): WeekSlot => {
  return { id: `ws_${weekday}`, weekday, kind, source: 'learned', createdAt: at, updatedAt: at }
}

interface Evidence {
  readonly basis?: WeekdayReading['freshness']['basis']
  readonly year?: number
  readonly fit?: number
  readonly kind?: WeekdayReading['kind']
}

function reading(weekday: number, evidence: Evidence = {}): WeekdayReading {
  const { basis = 'old_only', year, fit = 0, kind = 'pattern' } = evidence
  return {
    weekday,
    kind,
    freshness: { status: 'old', basis },
    provenance: { ridden: 0, of: 0 },
    ...(year ? { old: { year } } : {}),
    recent: { fit, isThisMonth: true },
    count: 3,
    probability: 0.8,
    afterWaking: [],
  }
}

it('names the year that most riding days come from, the earliest day deciding between equals', () => {
  const week = [slot(0), slot(1), slot(2), slot(3, 'off')]
  const days = [reading(0, { year: 2023 }), reading(1, { year: 2024 }), reading(3, { year: 2024 })]
  expect(scheduleSourceClause(week, days)).toBe('Mostly from your 2023 rides.')
  const confirmed = reading(2, { basis: 'old_confirmed', year: 2024, fit: 2 })
  expect(scheduleSourceClause(week, [...days, confirmed])).toBe(
    'Mostly from your 2024 rides; this month’s fit so far.',
  )
  expect(scheduleSourceClause(week, [reading(0, { basis: 'recent', year: 2024 })])).toBeUndefined()
})

it('says what a day rests on, and what is known of one that is not set', () => {
  expect(slotEvidenceWords(reading(0, { basis: 'old_confirmed', year: 2024, fit: 1 }))).toBe(
    'from 2024, 1 this month fits',
  )
  expect(slotEvidenceWords(reading(0, { basis: 'thin', year: 2024 }))).toBe('too few yet')
  expect(slotStateWords(reading(0, { kind: 'leaning', year: 2024 }))).toBe('from 2024 only')
  expect(slotStateWords(reading(0, { kind: 'off', basis: 'recent' }))).toBe('Not ridden')
})
