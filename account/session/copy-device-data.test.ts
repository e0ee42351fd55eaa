import { expect, test } from 'vitest'
import { migrate } from '../database/migrate.ts'
import { migrations } from '../database/migrations/migrations.ts'
import { openAccountDatabase } from '../database/open-database.ts'
import { insertRow } from '../testing/insert-row.ts'
import { copyDeviceData } from './copy-device-data.ts'

test('rides come from a database of an older version, and none twice', async () => {
  const from = openAccountDatabase(':memory:')
  const to = openAccountDatabase(':memory:')
  try {
    await migrate(from, { migrations: migrations.slice(0, 5) })
    for (const id of ['ride_a', 'ride_b']) await insertRow(from, 'ride', { id, workout_name: `from ${id}` })
    await insertRow(from, 'ride_checkpoint', { id: 'current', ride_id: 'ride_old' })
    await migrate(to)
    await insertRow(to, 'ride', { id: 'ride_a', workout_name: 'kept' })
    await insertRow(to, 'ride_checkpoint', { id: 'current', ride_id: 'ride_new' })

    expect(await copyDeviceData(from, to, 'usr_1')).toMatchObject({ rides: 1 })
    expect(await copyDeviceData(from, to, 'usr_1')).toMatchObject({ rides: 0 })
    expect(await to.query('SELECT id, workout_name FROM ride ORDER BY id')).toEqual([
      { id: 'ride_a', workout_name: 'kept' },
      { id: 'ride_b', workout_name: 'from ride_b' },
    ])
    expect(await to.query('SELECT ride_id FROM ride_checkpoint')).toEqual([{ ride_id: 'ride_new' }])
  } finally {
    await from.close()
    await to.close()
  }
})
