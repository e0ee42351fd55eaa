import {
  Decoder,
  Encoder,
  type FileIdMesg,
  type Mesg,
  Profile,
  type RecordMesg,
  type SessionMesg,
  Stream,
} from '@garmin/fitsdk'
import { readFitRide } from '#core/workouts/ride-files/read-ride-file.ts'
import type { Figure } from './figure.ts'
import { compare } from './timing.ts'

const hours = 2

export async function fitImportFigure(): Promise<Figure> {
  const file = headUnitFile(hours * 3600)
  const times = await compare(
    25,
    () => readFitRide(file),
    () => new Decoder(Stream.fromByteArray(file)).read({ mergeHeartRates: false }),
  )
  return {
    what: `Import of a ${hours}-hour FIT file; its decoding alone`,
    ...times,
    aim: { times: 1.3 },
  }
}

/** As a computer on the handlebar writes it: a winding road over hills. */
function headUnitFile(seconds: number): Uint8Array {
  const { FILE_ID = 0, RECORD = 0, SESSION = 0 } = Profile.MesgNum
  const encoder = new Encoder()
  const write = <M extends Mesg>(kind: number, message: M) => encoder.onMesg(kind, message)
  const at = (second: number) => new Date(Date.UTC(2026, 5, 1, 8, 0, second))
  write<FileIdMesg>(FILE_ID, { type: 'activity', manufacturer: 'development', timeCreated: at(0) })
  for (let second = 0; second < seconds; second += 1) {
    write<RecordMesg>(RECORD, {
      timestamp: at(second),
      positionLat: 600_000_000 + Math.round(3e6 * Math.sin(second / 700)),
      positionLong: 100_000_000 + second * 1000,
      distance: second * 9,
      enhancedSpeed: 9,
      enhancedAltitude: 300 + 80 * Math.sin(second / 900),
      power: 200 + Math.round(30 * Math.sin(second)),
      heartRate: 140 + Math.round(10 * Math.sin(second / 90)),
      cadence: 88,
      temperature: 18,
    })
  }
  write<SessionMesg>(SESSION, { timestamp: at(seconds), startTime: at(0), sport: 'cycling' })
  return encoder.close()
}
