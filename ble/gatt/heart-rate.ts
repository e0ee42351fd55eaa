/*
 * Decodes heart rate measurements and the place where a sensor is worn. The flags byte sets the
 * width of the heart rate and tells which optional fields follow, so the reads have to stay in
 * this order.
 */
import { ByteReader } from './byte-reader.ts'

interface HeartRateMeasurement {
  bpm: number
  /** Left out by straps that cannot tell. */
  contact?: boolean
  energyExpendedKj?: number
  rrIntervalsMs?: readonly number[]
}

export function parseHeartRateMeasurement(bytes: Uint8Array): Readonly<HeartRateMeasurement> {
  const reader = new ByteReader(bytes, 'Heart Rate Measurement')
  const flags = reader.uint8()
  const data: HeartRateMeasurement = { bpm: (flags & 0x01) !== 0 ? reader.uint16() : reader.uint8() }
  const contactStatus = (flags >> 1) & 0x03
  // 0 and 1 mean that contact is not sensed; 2 is no contact and 3 is contact.
  if (contactStatus >= 2) data.contact = contactStatus === 3
  if ((flags & 0x08) !== 0) data.energyExpendedKj = reader.uint16()
  if ((flags & 0x10) !== 0) {
    const intervals: number[] = []
    // Intervals come in 1/1024 s and fill the rest of the value: 00 04 is 1024, so 1000 ms. A
    // single odd byte at the end is ignored.
    while (reader.remaining >= 2) intervals.push((reader.uint16() * 1000) / 1024)
    data.rrIntervalsMs = intervals
  }
  return data
}

const sensorLocations = ['other', 'chest', 'wrist', 'finger', 'hand', 'earLobe', 'foot'] as const
export type BodySensorLocation = (typeof sensorLocations)[number]

export function parseBodySensorLocation(bytes: Uint8Array): BodySensorLocation | undefined {
  // The byte is an index into the list; from 7 on it gives undefined.
  return sensorLocations[new ByteReader(bytes, 'Body Sensor Location').uint8()]
}
