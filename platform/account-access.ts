import type { ReadableValue } from '#core/base/observable-value.ts'
import type { CallAnswer } from '#core/contract/bridge.ts'
import type { LibraryImportStatus } from '#core/contract/records/session-state.ts'
import type { Area } from './bridge-area.ts'
import type { PageSettings } from './setting-cells.ts'

/** What the page's stores reach of the open account. Without one, reads answer empty and writes are refused. */
export interface AccountAccess {
  readonly storage: PageSettings
  /** The version moves whenever a workout may have changed. */
  readonly workouts: Omit<Area<'workouts'>, 'library'> & {
    readonly library: ReadableValue<LibraryImportStatus>
    readonly version: ReadableValue<number>
  }
  readonly plans: Omit<Area<'plans'>, 'library'> & { readonly library: ReadableValue<LibraryImportStatus> }
  readonly schedule: Omit<Area<'schedule'>, 'active'> & {
    readonly active: ReadableValue<CallAnswer<'schedule:active'>>
  }
  readonly calendar: Area<'calendar'>
  /** The version moves whenever a ride may have changed. */
  readonly rides: Area<'rides'> & {
    readonly version: ReadableValue<number>
  }
  /** The version moves whenever a night may have changed. */
  readonly nights: Area<'nights'> & { readonly version: ReadableValue<number> }
  readonly integrations: Area<'integrations'> & { requestStravaArchive(): Promise<never> }
  readonly secrets: Area<'secrets'>
}

/** The rider's usual week, and the log of questions and answers. */
export type WeekAccess = Area<'week'>
