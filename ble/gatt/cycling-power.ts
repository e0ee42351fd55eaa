/*
 * Decodes the power measurement of a meter and the replies of its control point. A measurement
 * starts with a flags word, and its optional fields follow without any marker, so each read
 * depends on all reads before it having taken the right number of bytes. A reply names the request
 * it answers and its result, and may carry an offset.
 */
import { ByteReader } from './byte-reader.ts'

/** A count of revolutions and the time of the last one, in ticks; both wrap. */
export interface RevolutionData {
  readonly cumulativeRevolutions: number
  readonly lastEventTime: number
}

interface Extremes {
  readonly max: number
  readonly min: number
}

interface CyclingPowerMeasurement {
  powerWatts: number
  offsetCompensated: boolean
  pedalPowerBalancePercent?: number
  pedalPowerBalanceReference?: 'left' | 'unknown'
  accumulatedTorqueNm?: number
  accumulatedTorqueSource?: 'crank' | 'wheel'
  wheel?: RevolutionData
  crank?: RevolutionData
  extremeForceN?: Extremes
  extremeTorqueNm?: Extremes
  extremeAnglesDegrees?: Extremes
  topDeadSpotAngleDegrees?: number
  bottomDeadSpotAngleDegrees?: number
  accumulatedEnergyKj?: number
}

interface CyclingPowerOptions {
  /** Stops there, so that a meter that cuts off the fields behind it is still heard. */
  readonly through?: 'crank'
}

export function parseCyclingPowerMeasurement(
  bytes: Uint8Array,
  { through }: CyclingPowerOptions = {},
): Readonly<CyclingPowerMeasurement> {
  const reader = new ByteReader(bytes, 'Cycling Power Measurement')
  const flags = reader.uint16()
  // Bits 1, 3 and 12 bring no bytes of their own; they only qualify other values.
  const has = (bit: number) => (flags & (1 << bit)) !== 0
  const data: CyclingPowerMeasurement = { powerWatts: reader.int16(), offsetCompensated: has(12) }
  if (has(0)) {
    // Sent in half percents: 0x64 is 100, so 50 %.
    data.pedalPowerBalancePercent = reader.uint8() / 2
    data.pedalPowerBalanceReference = has(1) ? 'left' : 'unknown'
  }
  if (has(2)) {
    // Sent in 1/32 Nm, so a raw 64 is 2 Nm.
    data.accumulatedTorqueNm = reader.uint16() / 32
    data.accumulatedTorqueSource = has(3) ? 'crank' : 'wheel'
  }
  // The wheel count has 32 bits and the crank count 16, so they wrap at different values. The
  // properties are evaluated as written, which makes their order the order of the bytes.
  if (has(4)) data.wheel = { cumulativeRevolutions: reader.uint32(), lastEventTime: reader.uint16() }
  if (has(5)) data.crank = { cumulativeRevolutions: reader.uint16(), lastEventTime: reader.uint16() }
  // Returns even if the flags announce more, so the fields below are neither read nor missed.
  if (through === 'crank') return data
  if (has(6)) data.extremeForceN = { max: reader.int16(), min: reader.int16() }
  if (has(7)) data.extremeTorqueNm = { max: reader.int16() / 32, min: reader.int16() / 32 }
  if (has(8)) {
    // Two 12-bit angles share three bytes, the maximum in the low half: ff 0f 00 is 0x000fff, so
    // max 0xfff and min 0.
    const angles = reader.uint24()
    data.extremeAnglesDegrees = { max: angles & 0xfff, min: angles >> 12 }
  }
  if (has(9)) data.topDeadSpotAngleDegrees = reader.uint16()
  if (has(10)) data.bottomDeadSpotAngleDegrees = reader.uint16()
  if (has(11)) data.accumulatedEnergyKj = reader.uint16()
  return data
}

export const CpsOpcode = { StartOffsetCompensation: 12, ResponseCode: 32 } as const

export const CpsResult = { Success: 1, NotSupported: 2, InvalidParameter: 3, OperationFailed: 4 } as const

interface CpsControlPointResponse {
  readonly requestOpcode: number
  readonly result: number
  readonly offset?: number
}

/** Nothing for a value that is not a response. */
export function parseCpsControlPointResponse(bytes: Uint8Array): CpsControlPointResponse | undefined {
  const reader = new ByteReader(bytes, 'Cycling Power Control Point response')
  if (reader.uint8() !== CpsOpcode.ResponseCode) return undefined
  const requestOpcode = reader.uint8()
  const result = reader.uint8()
  // Checking the remaining bytes lets a success without an offset through instead of failing on
  // the read. With 00 02 behind the result the offset is 512.
  const carriesOffset =
    requestOpcode === CpsOpcode.StartOffsetCompensation &&
    result === CpsResult.Success &&
    reader.remaining >= 2
  return { requestOpcode, result, ...(carriesOffset ? { offset: reader.int16() } : {}) }
}
