import type { SteppedRange, TrainerCapabilities } from '#core/devices/records.ts'
import { FtmsOpcode, maxResistanceLevel } from '../gatt/ftms-control-point.ts'
import type { FtmsProbe } from './ftms-probe.ts'
import type { TrainerQuirks } from './trainer-quirks.ts'

export const noTrainerCapabilities: TrainerCapabilities = {
  powerTarget: false,
  resistanceTarget: false,
  spinDown: false,
  reportsPower: false,
  reportsCadence: false,
}

export function trainerCapabilitiesOf(
  probe: FtmsProbe,
  quirks: TrainerQuirks,
  hasControlPoint: boolean,
): TrainerCapabilities {
  const { features, targets } = probe.feature
  const takes = (opcode: number, saysSo: boolean) =>
    hasControlPoint && (quirks.supportedOpcodes?.includes(opcode) ?? saysSo)
  const resistanceRange = takes(FtmsOpcode.SetTargetResistance, targets.resistance)
    ? offeredResistanceRange(probe.resistanceRange)
    : undefined
  return {
    powerTarget: takes(FtmsOpcode.SetTargetPower, targets.power),
    resistanceTarget: resistanceRange !== undefined,
    spinDown: quirks.spinDown !== 'unsupported' && takes(FtmsOpcode.SpinDownControl, targets.spinDown),
    reportsPower: features.powerMeasurement,
    reportsCadence: features.cadence,
    ...(probe.powerRange ? { powerRangeWatts: { ...probe.powerRange } } : {}),
    ...(resistanceRange ? { resistanceRange } : {}),
  }
}

/** What of the trainer's range the command can carry; nothing when that is empty. */
function offeredResistanceRange(probed: SteppedRange | undefined): SteppedRange | undefined {
  if (!probed) return { min: 0, max: maxResistanceLevel, step: 0.1 }
  const min = Math.max(0, probed.min)
  const max = Math.min(maxResistanceLevel, probed.max)
  return min > max ? undefined : { min, max, step: Math.max(0.1, probed.step) }
}
