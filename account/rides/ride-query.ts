import type { RidesQuery } from '#core/contract/records/ride-records.ts'
import { containsText } from '../database/contains-text.ts'
import type { SqlValue } from '../database/sql-access.ts'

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
