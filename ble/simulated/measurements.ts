import { clamp } from '#core/base/statistics.ts'
import { CpsOpcode, type RevolutionData } from '../gatt/cycling-power.ts'

/** What simulated devices send, in the layouts that the parsers read. */

type FieldKind = 'uint8' | 'uint16' | 'int16' | 'uint32'
type Field = readonly [FieldKind, number]

const sizes: Readonly<Record<FieldKind, number>> = { uint8: 1, uint16: 2, int16: 2, uint32: 4 }

/** Wraps each value into its field, as counters on the air do. */
export function encodeFields(...fields: readonly Field[]): Uint8Array {
  const bytes = new Uint8Array(fields.reduce((length, [kind]) => length + sizes[kind], 0))
  const view = new DataView(bytes.buffer)
  let offset = 0
  for (const [kind, value] of fields) {
    if (kind === 'uint8') view.setUint8(offset, value)
    if (kind === 'uint16') view.setUint16(offset, value, true)
    if (kind === 'int16') view.setInt16(offset, value, true)
    if (kind === 'uint32') view.setUint32(offset, value, true)
    offset += sizes[kind]
  }
  return bytes
}

export function encodeIndoorBikeData(speedKph: number, cadenceRpm: number, watts: number): Uint8Array {
  const cadenceAndPower = 0x0044
  return encodeFields(
    ['uint16', cadenceAndPower],
    ['uint16', Math.round(speedKph * 100)],
    ['uint16', Math.round(cadenceRpm * 2)],
    ['int16', Math.round(watts)],
  )
}

interface HeartRateValues {
  readonly bpm: number
  readonly contact?: boolean
  readonly rrIntervalsMs?: readonly number[]
}

export function encodeHeartRate({ bpm, contact, rrIntervalsMs = [] }: HeartRateValues): Uint8Array {
  const isLong = bpm > 255
  const flags =
    (isLong ? 0x01 : 0) |
    (contact === undefined ? 0 : contact ? 0x06 : 0x04) |
    (rrIntervalsMs.length === 0 ? 0 : 0x10)
  return encodeFields(
    ['uint8', flags],
    isLong ? ['uint16', Math.floor(bpm)] : ['uint8', Math.max(0, Math.round(bpm))],
    ...rrIntervalsMs.map((ms) => ['uint16', Math.round((ms * 1024) / 1000)] as const),
  )
}

export function encodePlainHeartRate(bpm: number): Uint8Array {
  return encodeFields(['uint8', 0], ['uint8', clamp(Math.round(bpm), 0, 255)])
}

interface CyclingPowerValues {
  readonly watts: number
  readonly balancePercent?: number
  readonly crank?: RevolutionData
}

export function encodeCyclingPower({ watts, balancePercent, crank }: CyclingPowerValues): Uint8Array {
  const flags = (balancePercent === undefined ? 0 : 0x01) | (crank ? 0x20 : 0)
  return encodeFields(
    ['uint16', flags],
    ['int16', Math.round(watts)],
    ...(balancePercent === undefined
      ? []
      : [['uint8', clamp(Math.round(balancePercent * 2), 0, 255)] as const]),
    ...(crank ? revolutionFields('uint16', crank) : []),
  )
}

interface CscValues {
  readonly wheel?: RevolutionData
  readonly crank?: RevolutionData
}

export function encodeCscMeasurement({ wheel, crank }: CscValues): Uint8Array {
  return encodeFields(
    ['uint8', (wheel ? 0x01 : 0) | (crank ? 0x02 : 0)],
    ...(wheel ? revolutionFields('uint32', wheel) : []),
    ...(crank ? revolutionFields('uint16', crank) : []),
  )
}

export function encodeFitnessMachineFeature(features: number, targets: number): Uint8Array {
  return encodeFields(['uint32', features], ['uint32', targets])
}

export function encodePowerRange(min: number, max: number, step: number): Uint8Array {
  return encodeFields(['int16', min], ['int16', max], ['uint16', step])
}

export function encodeResistanceRange(min: number, max: number, step: number): Uint8Array {
  return encodePowerRange(Math.round(min * 10), Math.round(max * 10), Math.round(step * 10))
}

export function encodeCpsControlResponse(requestOpcode: number, result: number, value?: number): Uint8Array {
  return encodeFields(
    ['uint8', CpsOpcode.ResponseCode],
    ['uint8', requestOpcode],
    ['uint8', result],
    ...(value === undefined ? [] : [['int16', value] as const]),
  )
}

function revolutionFields(kind: 'uint16' | 'uint32', data: RevolutionData): readonly Field[] {
  return [
    [kind, data.cumulativeRevolutions],
    ['uint16', data.lastEventTime],
  ]
}
