import { ByteReader } from './byte-reader.ts'
import type { RevolutionData } from './cycling-power.ts'

interface CscMeasurement {
  readonly wheel?: RevolutionData
  readonly crank?: RevolutionData
}

export function parseCscMeasurement(bytes: Uint8Array): CscMeasurement {
  const reader = new ByteReader(bytes, 'CSC Measurement')
  const flags = reader.uint8()
  const wheel =
    (flags & 1) !== 0 ? { cumulativeRevolutions: reader.uint32(), lastEventTime: reader.uint16() } : undefined
  const crank =
    (flags & 2) !== 0 ? { cumulativeRevolutions: reader.uint16(), lastEventTime: reader.uint16() } : undefined
  return { ...(wheel ? { wheel } : {}), ...(crank ? { crank } : {}) }
}
