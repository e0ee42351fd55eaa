import { present } from '#core/base/present.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import { rideLimits } from '#core/contract/records/limits.ts'
import type { RidesQuery } from '#core/contract/records/ride-records.ts'
import type { CurveRange } from '#core/contract/records/ride-views.ts'
import { isCount } from '../../core/base/unknown-values.ts'
import { containsText } from '../database/contains-text.ts'
import type { SqlValue } from '../database/sql-access.ts'
import { isDate, isId } from './field-checks.ts'

const maxLimit = 200

export function parseRideQuery(value: unknown): RidesQuery {
  if (value === undefined || value === null) return {}
  const query = recordOf(value)
  if (!query) throw new Error('Invalid ride query')
  const field = <T>(name: keyof RidesQuery, passes: (found: unknown) => found is T) =>
    checked(query, name, passes)
  return present({
    offset: field('offset', (offset) => isCount(offset)),
    limit: field('limit', (limit): limit is number => isCount(limit, maxLimit)),
    since: field('since', isInstant),
    until: field('until', isInstant),
    name: field('name', isName)?.trim() || undefined,
    place: field('place', isPlace),
  })
}

export function parseCurveRange(value: unknown): CurveRange {
  const range = recordOf(value)
  if (!range) throw new Error('Invalid curve range')
  return present({
    from: checked(range, 'from', isDate, 'curve range from'),
    to: checked(range, 'to', isDate, 'curve range to'),
    exceptRideId: checked(range, 'exceptRideId', isId, 'curve range exceptRideId'),
  })
}

export interface SqlCondition {
  readonly where: string
  readonly params: readonly SqlValue[]
}

export function buildRideListWhere({ since, until, name, place }: RidesQuery): SqlCondition {
  const conditions: (readonly [sql: string, value: SqlValue])[] = []
  if (since) conditions.push(['started_at >= ?', since])
  if (until) conditions.push(['started_at < ?', until])
  if (name) {
    const { condition, pattern } = containsText('workout_name', name)
    conditions.push([condition, pattern])
  }
  if (place) conditions.push(['outdoor = ?', place === 'outdoor' ? 1 : 0])
  return {
    where: conditions.map(([sql]) => sql).join(' AND ') || 'TRUE',
    params: conditions.map(([, value]) => value),
  }
}

function checked<T>(
  record: Readonly<Record<string, unknown>>,
  name: string,
  passes: (value: unknown) => value is T,
  what = name,
): T | undefined {
  const value = record[name]
  if (value === undefined || value === null) return undefined
  if (!passes(value)) throw new Error(`Invalid ${what}`)
  return value
}

function isInstant(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z$/.test(value) &&
    !Number.isNaN(Date.parse(value))
  )
}

function isName(value: unknown): value is string {
  return typeof value === 'string' && value.length <= rideLimits.textLength
}

function isPlace(value: unknown): value is 'indoor' | 'outdoor' {
  return value === 'indoor' || value === 'outdoor'
}
