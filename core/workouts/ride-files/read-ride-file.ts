import { decodeFitFile, toPlainMessages } from './decode-fit-file.ts'
import { fitMessagesToRide } from './fit-messages-to-ride.ts'
import { readTrackFile, type TrackFormat } from './read-track-file.ts'
import type { RideFileImport } from './ride-file-import.ts'

export type RideFileFormat = 'fit' | TrackFormat

/** Reads an uncompressed ride file, or fails with a `RideFileError`. */
export function readRideFile(bytes: Uint8Array, format: RideFileFormat = 'fit'): RideFileImport {
  return format === 'fit' ? readFitRide(bytes) : readTrackFile(bytes, format)
}

export function readFitRide(bytes: Uint8Array): RideFileImport {
  const messages = decodeFitFile(bytes)
  const ride = fitMessagesToRide(messages)
  // only now: dates that are texts already would have to be read again for each second of the ride
  toPlainMessages(messages)
  return ride
}
