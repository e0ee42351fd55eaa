import { present } from '#core/base/present.ts'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'
import type { RideFlags } from '#core/devices/messages.ts'
import type { StallRecord, TrainerState } from '#core/devices/records.ts'
import type { DeviceLog } from './device-log.ts'
import type { DeviceNews } from './device-news.ts'

export type StallReleaseMode = 'on' | 'off' | 'ask'

interface StallReleaseOptions {
  readonly settings: SettingsAccess
  readonly shipped: boolean
  readonly log: DeviceLog
  readonly news: DeviceNews
}

/** Whether the load may be taken off a rider who stalls, and what there is to tell and to ask about it. */
export interface StallRelease {
  readonly mode: StallReleaseMode
  readonly state: Pick<TrainerState, 'lastStallRelease' | 'stallQuestion'>
  setAnswer(answer: boolean | undefined): void
  answer(answer: boolean): Promise<void>
  setRide(flags: RideFlags): void
  rideStarted(): void
  stalled(stall: 'seen' | 'released'): void
  released(record: StallRecord): void
}

const questions = { released: 'keep', seen: 'start' } as const

export function createStallRelease({ settings, shipped, log, news }: StallReleaseOptions): StallRelease {
  let answer: boolean | undefined
  let ride: Required<RideFlags> = { stallRelease: true, experiencedRider: false }
  /** The first stall of this ride decides what the rider is asked. */
  let firstStall: 'seen' | 'released' | undefined
  let lastRelease: StallRecord | undefined

  return {
    get mode() {
      if (!ride.stallRelease) return 'off'
      const { experiencedRider } = ride
      return stallReleaseMode({ ...(answer === undefined ? {} : { answer }), experiencedRider, shipped })
    },
    get state() {
      return present({
        lastStallRelease: lastRelease,
        stallQuestion: answer === undefined && firstStall ? questions[firstStall] : undefined,
      })
    },
    setAnswer(stored) {
      answer = stored
    },
    async answer(given) {
      await settings.setSetting(appSettings.stallRelease, given)
      answer = given
      log('stall release answered', { answer })
      news.stallReleaseChanged()
    },
    setRide(flags) {
      const next = { ...ride, ...present(flags) }
      if (next.stallRelease === ride.stallRelease && next.experiencedRider === ride.experiencedRider) return
      ride = next
      log('stall release for this ride', ride)
      news.stallReleaseChanged()
    },
    rideStarted() {
      firstStall = undefined
      lastRelease = undefined
      news.stallReleaseChanged()
    },
    stalled(stall) {
      firstStall ??= stall
      news.stallReleaseChanged()
    },
    released(record) {
      lastRelease = record
      log('stall release', { ...record })
      news.stallReleaseChanged()
    },
  }
}

interface StallReleaseChoice {
  readonly answer?: boolean
  readonly experiencedRider?: boolean
  readonly defaultMode?: 'ease' | 'ask'
  readonly shipped?: boolean
}

export function stallReleaseMode({
  answer,
  experiencedRider = false,
  defaultMode = 'ease',
  shipped = false,
}: StallReleaseChoice): StallReleaseMode {
  if (!shipped) return 'off'
  if (answer !== undefined) return answer ? 'on' : 'off'
  if (experiencedRider) return 'off'
  return defaultMode === 'ease' ? 'on' : 'ask'
}
