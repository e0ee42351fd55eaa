import { Decoder, Stream } from '@garmin/fitsdk'
import { errorMessageOf } from '#core/base/errors.ts'
import { present } from '#core/base/present.ts'
import type { FitMessages } from './fit-messages.ts'
import { RideFileError } from './ride-file-import.ts'

// a message may take a single byte of the file and a hundred of memory; the longest ride has a tenth of these
const maxMessages = 1_000_000

export function decodeFitFile(bytes: Uint8Array): FitMessages {
  const decoder = new Decoder(Stream.fromByteArray(bytes))
  if (!decoder.isFIT()) throw new RideFileError('This is not a FIT file.')
  if (!decoder.checkIntegrity()) throw new RideFileError('This FIT file is damaged.')
  let count = 0
  const { messages, errors } = decoder.read({
    mergeHeartRates: false,
    mesgListener() {
      count += 1
      if (count > maxMessages) throw new Error('It holds too many messages.')
    },
  })
  const [error] = errors
  if (error && !messages.recordMesgs?.length) {
    throw new RideFileError(`This FIT file could not be read: ${errorMessageOf(error)}`)
  }
  return toPlainMessages(messages)
}

/** In place: the messages are fresh from the decoder, and a long ride has a quarter of a million fields. */
function toPlainMessages(messages: object): FitMessages {
  for (const list of Object.values(messages) as Record<string, unknown>[][]) {
    for (const message of list) {
      for (const field in message) {
        const value = message[field]
        if (typeof value === 'number' && Number.isFinite(value)) continue
        const plain = toPlainValue(value)
        if (plain === undefined) delete message[field]
        else if (plain !== value) message[field] = plain
      }
    }
  }
  return messages as FitMessages
}

/** What JSON can hold: dates and large integers as text, numbers that are none as null. */
export function toPlainValue(value: unknown): unknown {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null
  if (typeof value === 'bigint') return value.toString()
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? null : value.toISOString()
  if (Array.isArray(value)) return value.map(toPlainValue)
  if (value instanceof DataView) return []
  if (ArrayBuffer.isView(value)) return Array.from(value as Uint8Array, toPlainValue)
  return present(Object.fromEntries(Object.entries(value).map(([key, own]) => [key, toPlainValue(own)])))
}
