import type { EntityId } from '#core/base/ids.ts'
import type { RidesQuery } from '#core/contract/records/ride-records.ts'
import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { containsText } from '../database/contains-text.ts'
import type { SqlValue } from '../database/sql-access.ts'

export interface SqlCondition {
  readonly where: string
  readonly params: readonly SqlValue[]
}

/** `titled` are the rides that have the name in their title. */
export function buildRideListWhere(
  { since, until, name, place }: RidesQuery,
  titled: readonly EntityId[] = [],
): SqlCondition {
  const conditions: (readonly [sql: string, ...values: SqlValue[]])[] = []
  if (since) conditions.push(['started_at >= ?', since])
  if (until) conditions.push(['started_at < ?', until])
  if (name) {
    const { condition, pattern } = containsText('workout_name', name)
    const isFree = rideTitle({}).toLowerCase().includes(name.toLowerCase())
    const unnamed = isFree ? ' OR workout_name IS NULL' : ''
    conditions.push([
      `(${condition} OR id IN (SELECT value FROM json_each(?))${unnamed})`,
      pattern,
      JSON.stringify(titled),
    ])
  }
  if (place) conditions.push(['outdoor = ?', place === 'outdoor' ? 1 : 0])
  return {
    where: conditions.map(([sql]) => sql).join(' AND ') || 'TRUE',
    params: conditions.flatMap(([, ...values]) => values),
  }
}
