import { present } from '#core/base/present.ts'
import { type Cancel, type Scheduler, systemScheduler } from '#core/base/scheduler.ts'
import type {
  ControllerSide,
  DeviceCapabilities,
  DeviceInfo,
  DriverKind,
  PeripheralId,
} from '#core/devices/records.ts'
import { buttonsForSide } from '../gatt/controller-frames.ts'
import type { GattConnection } from '../transport/transport.ts'
import { ControlPointTimeoutError } from './control-point-client.ts'
import { CyclingPowerDriver } from './cycling-power-driver.ts'
import { readDeviceInfo } from './device-info.ts'
import { driverKindsOf } from './device-kinds.ts'
import { probeFtms } from './ftms-probe.ts'
import { FtmsTrainerDriver } from './ftms-trainer-driver.ts'
import type { GattDriver } from './gatt-driver.ts'
import { HeartRateDriver } from './heart-rate-driver.ts'
import { readSensorFeatures } from './sensor-features.ts'
import { SpeedCadenceDriver } from './speed-cadence-driver.ts'
import { trainerQuirksFor } from './trainer-quirks.ts'
import { ZwiftClickDriver } from './zwift-click-driver.ts'

interface DriverSetOptions {
  readonly scheduler?: Scheduler
  readonly advertisedName?: string
  readonly side?: ControllerSide
  readonly wheelCircumferenceM?: number
  readonly ergRampSeconds?: number
  readonly readTimeoutMs?: number
  readonly optionalReadTimeoutMs?: number
  readonly onWarning?: (message: string) => void
  readonly controllerGreeting?: Uint8Array | null
  readonly controllerKeepAliveMs?: number
}

/** The drivers of one connected device. A trainer may well be a power meter and a controller too. */
export interface DriverSet {
  readonly deviceId: PeripheralId
  readonly drivers: readonly GattDriver[]
  readonly trainer?: FtmsTrainerDriver
  readonly powerMeter?: CyclingPowerDriver
  readonly controller?: ZwiftClickDriver
  readonly capabilities: DeviceCapabilities
  readonly info: DeviceInfo
}

export async function createDrivers(
  connection: GattConnection,
  options: DriverSetOptions = {},
): Promise<DriverSet> {
  const { scheduler = systemScheduler, advertisedName, side, optionalReadTimeoutMs, onWarning } = options
  const services = await connection.discover()
  const kinds = driverKindsOf(services)
  const reading = present({ optionalReadTimeoutMs, onWarning })
  const [probe, info, features] = await Promise.all([
    kinds.includes('ftms')
      ? probeFtms(
          connection,
          scheduler,
          services,
          present({ ...reading, readTimeoutMs: options.readTimeoutMs }),
        )
      : undefined,
    readDeviceInfo(connection, services, { scheduler, ...reading }),
    readSensorFeatures(connection, services, { scheduler, ...reading }),
  ])

  const shared = present({ scheduler, services, onWarning })
  const trainer =
    probe &&
    new FtmsTrainerDriver(
      connection,
      present({
        ...shared,
        probe,
        quirks: trainerQuirksFor(advertisedName),
        advertisedName,
        rampSeconds: options.ergRampSeconds,
        optionalReadTimeoutMs,
      }),
    )
  const powerMeter = kinds.includes('cps') ? new CyclingPowerDriver(connection, shared) : undefined
  const heartRate = kinds.includes('hrs')
    ? new HeartRateDriver(connection, present({ ...shared, optionalReadTimeoutMs }))
    : undefined
  const speedCadence = kinds.includes('csc')
    ? new SpeedCadenceDriver(
        connection,
        present({ ...shared, wheelCircumferenceM: options.wheelCircumferenceM }),
      )
    : undefined
  const controller = kinds.includes('zwiftClick')
    ? new ZwiftClickDriver(
        connection,
        present({
          ...shared,
          greeting: options.controllerGreeting,
          keepAliveMs: options.controllerKeepAliveMs,
        }),
      )
    : undefined

  const drivers: Readonly<Record<DriverKind, GattDriver | undefined>> = {
    ftms: trainer,
    cps: powerMeter,
    hrs: heartRate,
    csc: speedCadence,
    zwiftClick: controller,
  }

  return present({
    deviceId: connection.id,
    drivers: Object.values(drivers).filter((driver) => driver !== undefined),
    trainer,
    powerMeter,
    controller,
    capabilities: present({
      drivers: kinds,
      trainer: trainer?.capabilities,
      canZeroOffset: powerMeter?.canZeroOffset,
      ...features,
      controller: controller && { side: side ?? 'unknown', buttons: buttonsForSide(side) },
    }),
    info,
  })
}

/** A trainer that is a controller too leaves its commands unanswered: some listen once greeted, some only until then. */
export class DeafTrainerError extends Error {
  override readonly name = 'DeafTrainerError'
}

/** Most devices that are both listen to the trainer's commands only once their controller side was greeted. */
export async function startDrivers(
  { drivers, trainer, controller }: DriverSet,
  scheduler: Scheduler,
): Promise<void> {
  if (!trainer || !controller) {
    await Promise.all(drivers.map((driver) => driver.start()))
    return
  }
  const startInTurn = async () => {
    await controller.start()
    if (controller.greets) await waitForGreeting(controller, scheduler)
    try {
      await trainer.start()
    } catch (error) {
      if (!(error instanceof ControlPointTimeoutError)) throw error
      throw new DeafTrainerError(error.message, { cause: error })
    }
  }
  const others = drivers.filter((driver) => driver !== trainer && driver !== controller)
  await Promise.all([startInTurn(), ...others.map((driver) => driver.start())])
}

const settleAfterGreetingMs = 500
const longestGreetingMs = 3500

function waitForGreeting(controller: ZwiftClickDriver, scheduler: Scheduler): Promise<void> {
  return new Promise((resolve) => {
    const { handshake } = controller.status
    let cancelSettling: Cancel | undefined
    const finish = () => {
      cancelSettling?.()
      cancelLimit()
      stopListening()
      resolve()
    }
    const follow = (outcome: typeof handshake) => {
      if (outcome === 'unanswered') finish()
      if (outcome === 'answered') cancelSettling ??= scheduler.after(settleAfterGreetingMs, finish)
    }
    const cancelLimit = scheduler.after(longestGreetingMs, finish)
    const stopListening = controller.onEvent((event) => {
      if (event.type === 'controller') follow(event.status.handshake)
    })
    follow(handshake)
  })
}
