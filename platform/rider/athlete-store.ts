import { type Instant, instantOf } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import { observable, type ReadableValue, type Unsubscribe } from '#core/base/observable-value.ts'
import { orLog } from '#core/base/or-log.ts'
import { present } from '#core/base/present.ts'
import { setChanged } from '#core/base/same-data.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import { roundTo } from '#core/base/statistics.ts'
import { isWithin } from '#core/base/unknown-values.ts'
import type { Anchor } from '#core/contract/records/goal-records.ts'
import { ftpLimits, weightLimits } from '#core/contract/records/limits.ts'
import { athleteSettings } from '#core/contract/settings/app-settings.ts'
import {
  defaultRiderNumbers,
  type RiderNumbers,
  readRiderNumbers,
} from '#core/contract/settings/rider-numbers.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'

export interface AthleteStore {
  readonly settings: ReadableValue<RiderNumbers>
  /** True once the first read has ended, well or badly. */
  readonly loaded: ReadableValue<boolean>
  /**
   * The settings when all reading and writing under way has ended. What could not be read before is read again, and
   * fails rather than answer a guess.
   */
  latest(): Promise<RiderNumbers>
  /** Fails with a sentence for the rider when a value cannot be. */
  update(change: AthleteChange): Promise<void>
}

export interface AthleteChange {
  readonly ftpWatts?: number
  /** Present without a value, it clears the weight. */
  readonly weightKg?: number | undefined
  readonly weightUnit?: RiderNumbers['weightUnit']
  readonly clock?: RiderNumbers['clock']
}

interface AthleteStoreOptions {
  readonly storage: SettingsAccess
  readonly now?: () => number
  /** Hears of settings that changed elsewhere. */
  readonly onExternalChange?: (listener: () => void) => Unsubscribe
  readonly logAnchor?: (anchor: Anchor) => Promise<void>
  readonly onReadError?: (error: unknown) => void
}

export function createAthleteStore({
  storage,
  now = Date.now,
  onExternalChange,
  logAnchor,
  onReadError = (error) => console.error('[athlete] could not read the rider settings', error),
}: AthleteStoreOptions): AthleteStore {
  const settings = observable(defaultRiderNumbers)
  const loaded = observable(false)
  const inTurn = serialQueue()
  let isRead = false

  const read = async () => {
    isRead = false
    setChanged(settings, await readRiderNumbers(storage))
    isRead = true
  }
  const refresh = () => inTurn(read).catch(onReadError)
  void refresh().then(() => loaded.set(true))
  onExternalChange?.(refresh)

  async function write(change: AthleteChange): Promise<void> {
    // what is shown is the default where the last reading failed
    if (!isRead) await read()
    const at = instantOf(now())
    const { ftpWatts, weightKg, weightUnit, clock } = change
    await Promise.all([
      weightUnit && storage.setSetting(athleteSettings.weightUnit, weightUnit),
      clock && storage.setSetting(athleteSettings.clock, clock),
      ftpWatts !== undefined && storage.setSetting(athleteSettings.ftpWatts, ftpWatts),
      ftpWatts !== undefined && storage.setSetting(athleteSettings.ftpSetAt, at),
      'weightKg' in change && storage.setSetting(athleteSettings.weightKg, weightKg),
    ])

    const before = settings.get()
    if (weightKg !== undefined && weightKg !== before.weightKg) await logWeight(weightKg, at)
    setChanged(
      settings,
      present({ ...before, ...change, ...(ftpWatts === undefined ? {} : { ftpSetAt: at }) }),
    )
  }

  async function logWeight(value: number, at: Instant): Promise<void> {
    const times = { measuredAt: at, createdAt: at, updatedAt: at }
    const id = newId('anchor', Date.parse(at))
    if (!logAnchor) return
    const anchor: Anchor = { id, kind: 'weight', value, state: 'anchored', source: 'rider', ...times }
    await orLog(logAnchor(anchor), '[athlete] could not log the weight')
  }

  return {
    settings,
    loaded,
    latest: () =>
      inTurn(async () => {
        if (!isRead) await read()
        return settings.get()
      }),
    async update(change) {
      const checked = checkAthleteChange(change)
      await inTurn(() => write(checked))
    },
  }
}

/** The change with its numbers rounded to how they are kept. */
function checkAthleteChange(change: AthleteChange): AthleteChange {
  const { weightUnit, clock } = change
  const ftpWatts = change.ftpWatts === undefined ? undefined : Math.round(change.ftpWatts)
  if (ftpWatts !== undefined && !isWithin(ftpWatts, ftpLimits)) {
    throw new Error(`FTP must be between ${ftpLimits.min} and ${ftpLimits.max} W.`)
  }
  const weightKg = change.weightKg === undefined ? undefined : roundTo(change.weightKg, 1)
  if (weightKg !== undefined && !isWithin(weightKg, weightLimits)) {
    throw new Error(`Weight must be between ${weightLimits.min} and ${weightLimits.max} kg.`)
  }
  if (weightUnit && !['kg', 'lb'].includes(weightUnit)) throw new Error('Weight is shown in kg or lb.')
  if (clock && !['24h', '12h'].includes(clock)) {
    throw new Error('Times are shown on a 24-hour or a 12-hour clock.')
  }
  return {
    ...present({ ftpWatts, weightUnit, clock }),
    ...('weightKg' in change ? { weightKg } : {}),
  }
}
