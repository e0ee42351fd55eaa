import { instantOf } from '#core/base/days.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { present } from '#core/base/present.ts'
import type {
  PeripheralId,
  SpinDownProgress,
  SpinDownSession,
  ZeroOffsetResult,
} from '#core/devices/records.ts'
import { deferred } from '../deferred.ts'
import type { FtmsTrainerDriver } from '../drivers/ftms-trainer-driver.ts'
import { errorMessage } from '../error-message.ts'
import type { DeviceNews } from './device-news.ts'
import type { DeviceRoster } from './device-roster.ts'
import type { DeviceRuntime } from './device-runtime.ts'

export interface Calibration {
  readonly spinDown: ReadableValue<SpinDownSession | undefined>
  /** Resolves when the trainer begins; how it goes on is told by `spinDown`. */
  startSpinDown(id: PeripheralId): Promise<void>
  cancelSpinDown(id: PeripheralId): Promise<void>
  zeroOffset(id: PeripheralId): Promise<ZeroOffsetResult>
}

interface CalibrationOptions {
  readonly roster: DeviceRoster
  readonly now: () => number
  readonly elapsed: () => number
  readonly news: DeviceNews
}

export interface CalibrationKeeper extends Calibration {
  readonly isRunning: boolean
}

export function createCalibration({ roster, now, elapsed, news }: CalibrationOptions): CalibrationKeeper {
  const spinDown = observable<SpinDownSession | undefined>(undefined)
  let running: { isCancelled: boolean } | undefined

  const markCalibrated = (runtime: DeviceRuntime, coastDownMs?: number) => {
    const { coastDownMs: previousCoastDownMs } = runtime.record
    roster.change(runtime, {
      calibratedAt: instantOf(now()),
      ...(coastDownMs === undefined ? {} : { coastDownMs, previousCoastDownMs }),
    })
    roster.publish()
    void roster.save(runtime)
  }

  const run = async (
    runtime: DeviceRuntime,
    trainer: FtmsTrainerDriver,
    onBegun: () => void,
  ): Promise<void> => {
    const { id: deviceId } = runtime
    const run = { isCancelled: false }
    let stopPedalingAt: number | undefined
    const follow = (progress: SpinDownProgress) => {
      if (run.isCancelled) return
      if (progress.state === 'stopPedaling') stopPedalingAt ??= elapsed()
      if (progress.state === 'success') {
        const coastDownMs = stopPedalingAt === undefined ? undefined : elapsed() - stopPedalingAt
        markCalibrated(runtime, coastDownMs)
        const { previousCoastDownMs } = runtime.record
        spinDown.set(
          present({
            deviceId,
            progress,
            coastDownMs,
            previousCoastDownMs: coastDownMs === undefined ? undefined : previousCoastDownMs,
          }),
        )
      } else {
        spinDown.set({ deviceId, progress })
      }
      onBegun()
    }
    running = run
    spinDown.set(undefined)
    try {
      await trainer.spinDown(follow)
    } catch (error) {
      if (run.isCancelled) return
      if (spinDown.get()?.progress.state !== 'error') {
        spinDown.set({ deviceId, progress: { state: 'error', reason: errorMessage(error) } })
      }
      throw error
    } finally {
      running = undefined
    }
  }

  return {
    spinDown,
    get isRunning() {
      return running !== undefined
    },
    async startSpinDown(id) {
      const { runtime, trainer } = connectedTrainer(roster, id)
      const { name } = runtime.record
      news.used()
      if (!trainer.capabilities.spinDown) {
        throw new Error(
          `"${name}" cannot be calibrated from this app. Use the manufacturer’s own app to calibrate it.`,
        )
      }
      if (running) throw new Error('A calibration is already running.')
      const begun = deferred<void>()
      run(runtime, trainer, begun.resolve).then(begun.resolve, begun.reject)
      await begun.promise
    },
    async cancelSpinDown(id) {
      const { trainer } = connectedTrainer(roster, id)
      if (running) running.isCancelled = true
      trainer.cancelSpinDown()
      spinDown.set(undefined)
    },
    async zeroOffset(id) {
      const runtime = connectedDevice(roster, id)
      const powerMeter = runtime.driverSet?.powerMeter
      if (!powerMeter) {
        throw new Error('This power meter can’t be zeroed from the app. Use its manufacturer’s app instead.')
      }
      news.used()
      const result = await powerMeter.zeroOffset()
      markCalibrated(runtime)
      return result
    },
  }
}

function connectedDevice(roster: DeviceRoster, id: PeripheralId): DeviceRuntime {
  const runtime = roster.get(id)
  if (runtime.state === 'connected') return runtime
  throw new Error(`"${runtime.record.name}" is not connected. Reconnect it first.`)
}

function connectedTrainer(roster: DeviceRoster, id: PeripheralId) {
  const runtime = connectedDevice(roster, id)
  const trainer = runtime.driverSet?.trainer
  if (!trainer) throw new Error(`"${runtime.record.name}" is not connected. Reconnect it first.`)
  return { runtime, trainer }
}
