/*
 * Decodes the live data of a trainer. A flags word tells which fields follow, and they are read
 * one after the other in the order of their bits, so a read of the wrong width or in the wrong
 * place would shift all values behind it. A field that was not sent stays absent from the result,
 * which keeps it apart from a measured zero.
 */
import { ByteReader } from './byte-reader.ts'

interface ExpendedEnergy {
  totalKcal?: number
  perHourKcal?: number
  perMinuteKcal?: number
}

interface IndoorBikeData {
  moreData: boolean
  speedKph?: number
  averageSpeedKph?: number
  cadenceRpm?: number
  averageCadenceRpm?: number
  totalDistanceM?: number
  resistanceLevel?: number
  powerWatts?: number
  averagePowerWatts?: number
  expendedEnergy?: ExpendedEnergy
  heartRateBpm?: number
  metabolicEquivalent?: number
  elapsedTimeS?: number
  remainingTimeS?: number
}

interface IndoorBikeDataOptions {
  /** Stops there, so that a trainer that cuts off the fields behind it is still heard. */
  readonly through?: 'heartRate'
}

export function parseIndoorBikeData(
  bytes: Uint8Array,
  { through }: IndoorBikeDataOptions = {},
): Readonly<IndoorBikeData> {
  const reader = new ByteReader(bytes, 'Indoor Bike Data')
  const flags = reader.uint16()
  const has = (bit: number) => (flags & (1 << bit)) !== 0
  const data: IndoorBikeData = { moreData: has(0) }
  // This bit works the other way round: the speed is there when it is clear. Flags 41 00 therefore
  // lead straight to the power.
  if (!data.moreData) data.speedKph = reader.uint16() / 100
  if (has(1)) data.averageSpeedKph = reader.uint16() / 100
  // Sent in half revolutions: b4 00 is 180, so 90 rpm.
  if (has(2)) data.cadenceRpm = reader.uint16() / 2
  if (has(3)) data.averageCadenceRpm = reader.uint16() / 2
  if (has(4)) data.totalDistanceM = reader.uint24()
  if (has(5)) data.resistanceLevel = reader.int16()
  if (has(6)) data.powerWatts = reader.int16()
  if (has(7)) data.averagePowerWatts = reader.int16()
  if (has(8)) data.expendedEnergy = readExpendedEnergy(reader)
  if (has(9)) data.heartRateBpm = reader.uint8()
  // The energy above has to be read even when only the heart rate is wanted, as it lies in front
  // of it.
  if (through === 'heartRate') return data
  if (has(10)) data.metabolicEquivalent = reader.uint8() / 10
  if (has(11)) data.elapsedTimeS = reader.uint16()
  if (has(12)) data.remainingTimeS = reader.uint16()
  return data
}

/** A field with all bits set is not available. */
function readExpendedEnergy(reader: ByteReader): ExpendedEnergy {
  // All three are read before any is dropped, as a value that is not available still takes up its
  // bytes.
  const total = reader.uint16()
  const perHour = reader.uint16()
  const perMinute = reader.uint8()
  return {
    ...(total === 0xffff ? {} : { totalKcal: total }),
    ...(perHour === 0xffff ? {} : { perHourKcal: perHour }),
    ...(perMinute === 0xff ? {} : { perMinuteKcal: perMinute }),
  }
}
