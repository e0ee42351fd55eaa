import { SimClick } from './sim-click.ts'
import type { SimDevice } from './sim-device.ts'
import { SimFrozenDevice } from './sim-frozen-device.ts'
import { SimHeartRateStrap } from './sim-heart-rate-strap.ts'
import { SimPowerMeter } from './sim-power-meter.ts'
import { SimSpeedCadenceSensor } from './sim-speed-cadence-sensor.ts'
import { SimTrainer, type SimTrainerOptions } from './sim-trainer.ts'

interface SimDevicesOptions {
  readonly controlPointResponseDelayMs?: number
  /** Readings that wander as a rider's do, and a heart that follows the work. */
  readonly lively?: boolean
}

/** One of each kind, all telling the same ride. */
export function createSimDevices({
  controlPointResponseDelayMs = 0,
  lively = false,
}: SimDevicesOptions = {}): readonly SimDevice[] {
  const trainer = createSimTrainer({
    controlPointResponseDelayMs,
    ...(lively ? { cadenceJitterRpm: 3, powerJitterPercent: 3 } : {}),
  })
  const strap = withInfo(new SimHeartRateStrap().beat(), 88)
  if (lively) strap.follow(trainer)
  const powerMeter = new SimPowerMeter('sim-power', 'Sim Power Meter', { controlPointResponseDelayMs })
  return [
    trainer,
    strap,
    withInfo(powerMeter.follow(trainer), 74),
    withInfo(new SimSpeedCadenceSensor().follow(trainer), 91),
    new SimClick(),
    new SimFrozenDevice(),
  ]
}

export function createSimTrainer(
  options: Pick<
    SimTrainerOptions,
    'controlPointResponseDelayMs' | 'cadenceRampRpmPerSecond' | 'cadenceJitterRpm' | 'powerJitterPercent'
  > = {},
): SimTrainer {
  const trainer = new SimTrainer('sim-trainer', 'Sim Trainer', {
    ...options,
    ergTimeConstantSeconds: 2,
    exposeCyclingPower: true,
  })
  return withInfo(trainer)
}

function withInfo<Device extends SimDevice>(device: Device, batteryPercent?: number): Device {
  device.info = {
    manufacturer: 'Ormelo Sim',
    model: device.name,
    firmware: '1.0.0',
    ...(batteryPercent === undefined ? {} : { batteryPercent }),
  }
  return device
}
