import { join } from 'node:path'
import { migrate } from '#account/database/migrate.ts'
import { openAccountDatabase } from '#account/database/open-database.ts'
import type { SqlAccess } from '#account/database/sql-access.ts'
import { createWorkoutStore } from '#account/library/workout-store.ts'
import { createRideStore } from '#account/rides/ride-store.ts'
import { newId } from '#core/base/ids.ts'
import type { Figure } from './figure.ts'
import { addRides } from './history.ts'
import type { Rider } from './rider.ts'
import { compare } from './timing.ts'

const runs = 50
const many = { rides: 5_000, workouts: 1_500 }
const few = 50

/** The rider of the other measurements rides on for years, while another one has just begun. */
export async function listFigures(rider: Rider): Promise<readonly Figure[]> {
  const old = openAccountDatabase(rider.databasePath)
  const fresh = openAccountDatabase(join(rider.userData, 'new-rider.db'))
  await migrate(fresh)
  await copyWorkouts(old, fresh, few)
  await addRides(fresh, few)
  await copyWorkouts(old, old, many.workouts)
  await addRides(old, many.rides)

  const latestRides = (db: SqlAccess) => () => createRideStore({ db }).list({ limit: few })
  const search = (db: SqlAccess) => () => createWorkoutStore({ db }).list({ search: 'at' })
  const figures: readonly Figure[] = [
    {
      what: 'The latest 50 rides of 5,000; of 50',
      ...(await compare(runs, latestRides(old), latestRides(fresh))),
      aim: { times: 2 },
    },
    {
      what: 'A search among 1,500 workouts; among 50',
      ...(await compare(runs, search(old), search(fresh))),
      aim: { times: 2 },
    },
  ]
  await fresh.close()
  await old.close()
  return figures
}

/** Until there are this many. */
async function copyWorkouts(from: SqlAccess, to: SqlAccess, count: number): Promise<void> {
  const [known] = await to.query('SELECT COUNT(*) AS workouts FROM workout')
  const library = createWorkoutStore({ db: from })
  const { items } = await library.list({ limit: count - Number(known?.workouts) })
  for (const { id } of items) {
    const workout = await library.get(id)
    const copyId = newId('workout')
    if (workout) await createWorkoutStore({ db: to }).upsert({ ...workout, id: copyId, sourceKey: copyId })
  }
}
