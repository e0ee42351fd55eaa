import type { Instant } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import { parsedJson } from '#core/base/unknown-values.ts'
import {
  AthleteSettings,
  type AthleteUpdate,
  type ServerAthlete,
} from '#core/contract/records/athlete-records.ts'
import { athleteSettings } from '#core/contract/settings/app-settings.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import type { Log } from '../log.ts'

// The rider's settings travel as one record. The time zone is the computer's own, and does not date it.

const isDating = `key GLOB 'athlete.*' AND key <> '${athleteSettings.zone.key}'`
const neverSet = '1970-01-01T00:00:00.000Z'

export async function athleteUpdatedAt(db: SqlAccess): Promise<Instant | undefined> {
  const [row] = await db.query(`SELECT MAX(updated_at) AS at FROM settings WHERE ${isDating}`)
  return typeof row?.at === 'string' ? row.at : undefined
}

type SettingName = keyof typeof athleteSettings
const names = Object.keys(athleteSettings) as SettingName[]

/** Nothing while the rider has set nothing. What this version can't read is left out. */
export async function readAthlete(
  db: SqlAccess,
  log: Log,
): Promise<{ readonly updatedAt: Instant; readonly row: AthleteUpdate } | undefined> {
  const stored = await storedSettings(db)
  if (!names.some((name) => name !== 'ftpSetAt' && stored.has(name))) return undefined
  const read = <Name extends SettingName>(name: Name): AthleteSettings[Name] | undefined => {
    const value = stored.get(name)
    if (value === undefined || value === null) return undefined
    const checked = AthleteSettings.shape[name].safeParse(value)
    if (!checked.success) log(`[sync] not sending ${athleteSettings[name].key}: this version cannot read it`)
    // each field's record gives the type of that field
    return checked.data as AthleteSettings[Name] | undefined
  }
  const row = present({
    ftpWatts: read('ftpWatts'),
    ftpSetAt: read('ftpSetAt'),
    // a weight that was cleared is cleared everywhere
    weightKg: stored.has('weightKg') ? (read('weightKg') ?? null) : undefined,
    siteImports: read('siteImports'),
    weightUnit: read('weightUnit'),
    clock: read('clock'),
    week: read('week'),
    onboarding: read('onboarding'),
    zone: read('zone'),
  })
  return { updatedAt: (await athleteUpdatedAt(db)) ?? neverSet, row }
}

/** A number that the server does not have is taken off here too; a choice that it does not know stays. */
export async function putServerAthlete(db: SqlAccess, athlete: ServerAthlete): Promise<void> {
  for (const name of names) {
    const key = athleteSettings[name].key
    const value = athlete[name]
    if (value !== undefined) {
      await db.execute(
        `INSERT INTO settings (key, value, updated_at) VALUES (?, ?, ?)
         ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
        [key, JSON.stringify(value), athlete.updatedAt],
      )
    } else if (name === 'ftpSetAt' || name === 'weightKg') {
      await db.execute('DELETE FROM settings WHERE key = ?', [key])
    }
  }
}

export async function fillMissingAthlete(db: SqlAccess, athlete: ServerAthlete): Promise<void> {
  for (const name of names) {
    if (name === 'zone' || athlete[name] === undefined) continue
    await db.execute('INSERT OR IGNORE INTO settings (key, value, updated_at) VALUES (?, ?, ?)', [
      athleteSettings[name].key,
      JSON.stringify(athlete[name]),
      athlete.updatedAt,
    ])
  }
}

async function storedSettings(db: SqlAccess): Promise<ReadonlyMap<SettingName, unknown>> {
  const rows = await db.query("SELECT key, value FROM settings WHERE key GLOB 'athlete.*'")
  const stored = new Map<SettingName, unknown>()
  for (const name of names) {
    const row = rows.find(({ key }) => key === athleteSettings[name].key)
    if (row) stored.set(name, parsedJson(String(row.value)) ?? null)
  }
  return stored
}
