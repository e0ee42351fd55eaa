import { errorMessageOf } from '#core/base/errors.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { Clock } from '#core/base/scheduler.ts'
import type { LiveFrame, TrainerState } from '#core/devices/records.ts'
import type { DevicesClient } from '#platform/devices/devices-client.ts'

/** What was seen of the trainer since the check began. */
export interface TrainerCheckState {
  /** Once seen, a reading stays seen. */
  readonly power: boolean
  readonly cadence: boolean
  readonly heartRate: boolean
  /** Twenty seconds, and no power yet. */
  readonly noPower: boolean
  readonly control: ControlState
  /** The last news for who can't see the screen. */
  readonly announcement: string
}

export type ControlState =
  /** A power meter can't be driven. */
  | { readonly at: 'none' }
  | { readonly at: 'waiting' }
  | { readonly at: 'trying'; readonly tries: number; readonly isStuck?: true }
  | { readonly at: 'works' }
  | { readonly at: 'refused'; readonly tries: number; readonly message: string }

export interface TrainerCheck {
  readonly state: ReadableValue<TrainerCheckState>
  retry(): void
  close(): void
}

interface TrainerCheckOptions {
  readonly devices: Pick<DevicesClient, 'frame' | 'trainer'> & {
    readonly control: Pick<DevicesClient['control'], 'setErgTarget' | 'stop'>
  }
  readonly clock: Clock
  readonly controllable: boolean
  /** When the first run was opened, in epoch milliseconds. */
  readonly startedAt: number
  readonly record: (name: string, data: Readonly<Record<string, unknown>>) => void
}

const patienceMs = 20_000
const announceEveryMs = 5000

/** Cadence and heart rate never hold a rider back. */
export function hasPassed({ power, control }: TrainerCheckState): boolean {
  return power && (control.at === 'works' || control.at === 'none')
}

/** Proves while the rider pedals that readings arrive and that the trainer can be driven. */
export function createTrainerCheck(options: TrainerCheckOptions): TrainerCheck {
  const { devices, clock, controllable, startedAt, record } = options
  const state = observable<TrainerCheckState>({
    power: false,
    cadence: false,
    heartRate: false,
    noPower: false,
    control: controllable ? { at: 'waiting' } : { at: 'none' },
    announcement: '',
  })
  const change = (next: Partial<TrainerCheckState>) => state.set({ ...state.get(), ...next })
  const recorded = new Set<string>()
  const recordPassed = (line: string) => {
    if (!recorded.has(line)) record('check.passed', { line })
    recorded.add(line)
  }
  let announcedAt = Number.NEGATIVE_INFINITY
  let tries = 0
  let isClosed = false

  function read(frame: LiveFrame | undefined): void {
    if (!frame) return
    const { powerWatts = 0, cadenceRpm = 0, heartRateBpm = 0 } = frame
    if (powerWatts > 0) readPower(Math.round(powerWatts))
    if (cadenceRpm > 0 && !state.get().cadence) {
      change({ cadence: true })
      recordPassed('cadence')
    }
    if (heartRateBpm > 0 && !state.get().heartRate) {
      change({ heartRate: true })
      recordPassed('heart-rate')
    }
  }

  function readPower(watts: number): void {
    const isFirst = !state.get().power
    if (isFirst) {
      change({ power: true, noPower: false })
      record('first-watt', { watts, seconds: Math.floor((clock.now() - startedAt) / 1000) })
      recordPassed('power')
    }
    if (clock.now() - announcedAt < announceEveryMs) return
    announcedAt = clock.now()
    change({ announcement: isFirst ? `Reading your power: ${watts} watts.` : `${watts} watts.` })
  }

  async function tryControl(): Promise<void> {
    tries += 1
    const attempt = tries
    const isLatest = () => attempt === tries && !isClosed
    change({ control: { at: 'trying', tries: attempt } })
    const stopWaiting = clock.scheduler.after(patienceMs, () => {
      if (isLatest()) change({ control: { at: 'trying', tries: attempt, isStuck: true } })
    })
    try {
      const lowest = devices.trainer.get().capabilities?.powerRangeWatts?.min ?? 0
      await devices.control.setErgTarget(Math.max(0, lowest))
      await devices.control.stop()
      if (!isLatest()) return
      recordPassed('control')
      change({ control: { at: 'works' }, announcement: 'Ormelo can set the power on your trainer.' })
    } catch (error) {
      if (!isLatest()) return
      record('check.failed', { line: 'control', tries: attempt })
      change({ control: { at: 'refused', tries: attempt, message: errorMessageOf(error) } })
    } finally {
      stopWaiting()
    }
  }

  const followTrainer = ({ available }: TrainerState) => {
    if (controllable && tries === 0 && available) void tryControl()
  }
  const stops = [
    devices.frame.subscribe(() => read(devices.frame.get())),
    devices.trainer.subscribe(() => followTrainer(devices.trainer.get())),
    clock.scheduler.after(patienceMs, () => {
      if (!state.get().power) change({ noPower: true })
    }),
  ]
  read(devices.frame.get())
  followTrainer(devices.trainer.get())

  return {
    state,
    retry: () => void tryControl(),
    close() {
      isClosed = true
      for (const stop of stops) stop()
    },
  }
}
