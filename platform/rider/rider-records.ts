import { OnboardingState, SiteImports, WeekSettings } from '#core/contract/records/athlete-records.ts'
import { athleteSettingKeys } from '#core/contract/records/athlete-settings.ts'
import { checkRecord, formatIssues } from '#core/contract/records/check-record.ts'
import type { Infer, Kind } from '#core/contract/records/fields.ts'
import type { SettingsAccess } from '../services-record.ts'

/** A record of the rider that is kept whole under one setting. */
export interface RiderRecord<T> {
  /** Empty when nothing is stored, or nothing that can be read. */
  read(storage: SettingsAccess): Promise<T>
  /** Fails, and stores nothing, when the record is not a sound one. */
  write(storage: SettingsAccess, record: T): Promise<void>
}

export const onboardingRecord = riderRecord(athleteSettingKeys.onboarding, OnboardingState, {})
export const weekSettingsRecord = riderRecord(athleteSettingKeys.week, WeekSettings, {})
export const siteImportsRecord = riderRecord(athleteSettingKeys.siteImports, SiteImports, {})

function riderRecord<K extends Kind>(key: string, kind: K, empty: Infer<K>): RiderRecord<Infer<K>> {
  return {
    async read(storage) {
      const checked = checkRecord(kind, await storage.getSetting(key))
      return checked.ok ? checked.value : empty
    },
    async write(storage, record) {
      const checked = checkRecord(kind, record)
      if (!checked.ok) throw new Error(`${key} cannot be stored: ${formatIssues(checked.issues)}`)
      await storage.setSetting(key, checked.value)
    },
  }
}
