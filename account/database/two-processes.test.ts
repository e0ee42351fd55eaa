import { once } from 'node:events'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { expect, it } from 'vitest'
import { createRideStore } from '../rides/ride-store.ts'
import { countUp } from '../testing/count-up.ts'
import { buildProgram } from '../testing/start-program.ts'
import { testFolder } from '../testing/test-database.ts'
import { migrate } from './migrate.ts'
import { openAccountDatabase } from './open-database.ts'
import { createSettingsStore } from './settings-store.ts'

const kills = 20

it('loses nothing that was written, whenever the process is killed', async () => {
  const path = join(testFolder(), 'usr_1.db')
  const db = openAccountDatabase(path)
  await migrate(db)
  const unreadable: unknown[] = []
  const rides = createRideStore({ db, onUnreadable: (_, error) => unreadable.push(error) })
  const start = await buildProgram('record-rides.ts')

  for (let kill = 0; kill < kills; kill += 1) {
    const rider = start(path)
    const lines = createInterface({ input: rider.stdout! })
    let said = ''
    lines.on('line', (line) => {
      said = line
    })
    await once(lines, 'line')
    await new Promise((resolve) => setTimeout(resolve, Math.random() * 60))
    rider.kill('SIGKILL')
    await once(lines, 'close')

    const [rideId = '', seconds] = said.split(' ')
    const checkpoint = await rides.loadCheckpoint()
    const recorded =
      checkpoint?.rideId === rideId ? checkpoint.samples : ((await rides.get(rideId))?.samples ?? [])
    expect(recorded.length).toBeGreaterThanOrEqual(Number(seconds))
    expect(recorded.map(({ t }) => t)).toEqual(recorded.map((_, index) => index))
    expect(await db.query('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }])
  }
  expect(unreadable).toEqual([])
  await db.close()
})

it('takes the writes of two processes at once', async () => {
  const path = join(testFolder(), 'usr_1.db')
  const db = openAccountDatabase(path)
  await migrate(db)
  const start = await buildProgram('count-up-program.ts')
  const rounds = 1000
  const other = start(path, String(rounds))
  const ended = once(other, 'exit')
  await once(other.stdout!, 'data')
  await countUp(db, rounds)
  expect(await ended).toEqual([0, null])
  expect(await createSettingsStore(db).stored.get('count')).toBe(2 * rounds)
  await db.close()
})
