/*
 * Gathers the rider's five numbers from separate settings into one value, with 175 watts standing
 * in while no FTP can be read.
 */
import { present } from '../../base/present.ts'
import type { AthleteSettings } from '../records/athlete-records.ts'
import { athleteSettings } from './app-settings.ts'
import type { SettingsAccess } from './setting.ts'

/** The FTP is still the application's default while it has no `ftpSetAt`. */
export type RiderNumbers = Pick<
  AthleteSettings,
  'ftpWatts' | 'ftpSetAt' | 'weightKg' | 'weightUnit' | 'clock'
>

export const defaultRiderNumbers: RiderNumbers = { ftpWatts: 175 }

export async function readRiderNumbers({
  getSetting,
}: Pick<SettingsAccess, 'getSetting'>): Promise<RiderNumbers> {
  // The names must keep the order of the calls: FTP and weight are both numbers, so the type check
  // would not notice them swapped.
  const [ftpWatts, ftpSetAt, weightKg, weightUnit, clock] = await Promise.all([
    getSetting(athleteSettings.ftpWatts),
    getSetting(athleteSettings.ftpSetAt),
    getSetting(athleteSettings.weightKg),
    getSetting(athleteSettings.weightUnit),
    getSetting(athleteSettings.clock),
  ])
  return present({
    ftpWatts: ftpWatts ?? defaultRiderNumbers.ftpWatts,
    ftpSetAt,
    weightKg,
    weightUnit,
    clock,
  })
}
