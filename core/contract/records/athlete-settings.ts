import { present } from '../../base/present.ts'
import { isInstant, isWithin } from '../../base/unknown-values.ts'
import type { AthleteSettings } from './athlete-records.ts'
import { ftpLimits, weightLimits } from './limits.ts'

/** Where each of the rider's settings is kept; together they are one record of the sync. */
export const athleteSettingKeys = {
  ftpWatts: 'athlete.ftpWatts',
  ftpSetAt: 'athlete.ftpSetAt',
  weightKg: 'athlete.weightKg',
  weightUnit: 'athlete.weightUnit',
  clock: 'athlete.clock',
  siteImports: 'athlete.siteImports',
  week: 'athlete.week',
  onboarding: 'athlete.onboarding',
  zone: 'athlete.zone',
} as const satisfies Readonly<Record<Exclude<keyof AthleteSettings, 'updatedAt'>, string>>

/** The FTP is still the application's default while it has no `ftpSetAt`. */
export type RiderNumbers = Pick<
  AthleteSettings,
  'ftpWatts' | 'ftpSetAt' | 'weightKg' | 'weightUnit' | 'clock'
>

export const defaultRiderNumbers: RiderNumbers = { ftpWatts: 175 }

/** What is stored wrongly counts as not set. */
export async function readAthleteSettings(settings: {
  getSetting(key: string): Promise<unknown>
}): Promise<RiderNumbers> {
  const read = (name: keyof RiderNumbers) => settings.getSetting(athleteSettingKeys[name])
  const [ftpWatts, ftpSetAt, weightKg, weightUnit, clock] = await Promise.all([
    read('ftpWatts'),
    read('ftpSetAt'),
    read('weightKg'),
    read('weightUnit'),
    read('clock'),
  ])
  return present({
    ftpWatts: isWithin(ftpWatts, ftpLimits) ? ftpWatts : defaultRiderNumbers.ftpWatts,
    ftpSetAt: isInstant(ftpSetAt) ? ftpSetAt : undefined,
    weightKg: isWithin(weightKg, weightLimits) ? weightKg : undefined,
    weightUnit: weightUnit === 'kg' || weightUnit === 'lb' ? weightUnit : undefined,
    clock: clock === '24h' || clock === '12h' ? clock : undefined,
  })
}
