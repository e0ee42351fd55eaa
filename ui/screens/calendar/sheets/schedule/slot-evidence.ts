import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { WeekdayReading, WeekdayReadingKind } from '#core/schedule/rhythm/weekday-reading.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'

type Basis = WeekdayReading['freshness']['basis']

/** What rests on rides from before the last months. */
const oldBases: readonly Basis[] = ['old_confirmed', 'contested', 'old_only']

function oldYearOf({ old, freshness }: WeekdayReading): number | undefined {
  return oldBases.includes(freshness.basis) ? old?.year : undefined
}

/** Whether the rides say the same of a day as the rider's week does. */
export function slotMatchesEvidence({ kind }: Pick<WeekSlot, 'kind'>, reading: WeekdayReading): boolean {
  if (reading.kind === 'pattern' || reading.kind === 'leaning') return kind !== 'off'
  return reading.kind !== 'off' || kind === 'off'
}

/** What a learned day rests on: `from 2024, 3 this month fit`. */
export function slotEvidenceWords(reading: WeekdayReading | undefined): string | undefined {
  if (!reading) return undefined
  const { kind, freshness, recent } = reading
  if (kind === 'notEnoughSignal') return 'ridden too rarely to tell'
  if (freshness.basis === 'thin' || kind === 'tooFew') return 'too few yet'
  const year = oldYearOf(reading)
  if (year === undefined) return undefined
  if (freshness.basis !== 'old_confirmed' || recent.fit === 0) return `from ${year}`
  const window = recent.isThisMonth ? 'this month' : 'in the last 90 days'
  return `from ${year}, ${recent.fit} ${window} ${recent.fit === 1 ? 'fits' : 'fit'}`
}

const stateWords: Readonly<Record<WeekdayReadingKind, string>> = {
  none: 'No rides',
  tooFew: 'too few yet',
  notEnoughSignal: 'ridden too rarely to tell',
  noPattern: 'No steady pattern',
  leaning: 'ridden some weeks',
  off: 'Not ridden',
  pattern: 'Not set',
}

/** What is known of a day that the rider's week does not have. */
export function slotStateWords(reading: WeekdayReading | undefined): string {
  if (!reading) return 'Not set'
  const { kind, freshness, old } = reading
  return freshness.basis === 'old_only' && old && kind !== 'pattern'
    ? `from ${old.year} only`
    : stateWords[kind]
}

interface EvidenceMark {
  readonly words: string
  readonly dim?: true
}

/** How far the evidence of a day can be trusted. */
export function evidenceMark(reading: WeekdayReading, isRidingDay: boolean): EvidenceMark | undefined {
  const year = oldYearOf(reading)
  if (isRidingDay) return year === undefined ? undefined : { words: `from ${year}` }
  if (reading.kind === 'pattern') return undefined
  if (reading.freshness.basis === 'old_only') return { words: 'old only', dim: true }
  return reading.freshness.basis === 'contested' ? { words: 'contested' } : undefined
}

/** Where the riding days come from, when that is long ago: `Mostly from your 2024 rides.` */
export function scheduleSourceClause(
  slots: readonly WeekSlot[],
  readings: readonly WeekdayReading[],
): string | undefined {
  const days = readings
    .filter((reading) => {
      const slot = weekSlotOf(slots, reading.weekday)
      return slot && slot.kind !== 'off' && slotMatchesEvidence(slot, reading) && oldYearOf(reading)
    })
    .sort((a, b) => a.weekday - b.weekday)
  const countOf = (year: number | undefined) => days.filter((day) => oldYearOf(day) === year).length
  // of years named equally often, the earliest weekday's stands first and stays
  const [first, ...others] = days.map(oldYearOf)
  if (first === undefined) return undefined
  const year = others.reduce((most, other) => (countOf(other) > countOf(most) ? other : most), first)
  const confirmed = days.find(
    ({ freshness, recent }) => freshness.basis === 'old_confirmed' && recent.fit > 0,
  )
  const fit = confirmed?.recent.isThisMonth ? 'this month’s fit' : 'the recent ones fit'
  return `Mostly from your ${year} rides${confirmed ? `; ${fit} so far` : ''}.`
}
