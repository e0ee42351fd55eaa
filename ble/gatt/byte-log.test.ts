import { expect, it } from 'vitest'
import { GattUuid } from '#core/devices/uuids.ts'
import { ByteLog } from './byte-log.ts'

it('the byte log keeps the newest bytes, oldest first', () => {
  const log = new ByteLog({ capacity: 2, now: () => 0 })
  for (const byte of [1, 10, 255]) log.recordBytes('d', 'rx', '2a37', Uint8Array.of(byte, 0))
  expect(log.entries().map(({ hex }) => hex)).toEqual(['0a 00', 'ff 00'])
  expect(log.toText().split('\n')[1]).toBe(
    `1970-01-01T00:00:00.000Z rx ${GattUuid.HeartRateMeasurement} ff 00`,
  )
  log.clear()
  expect([log.size, log.toText()]).toEqual([0, ''])
  expect(() => new ByteLog({ capacity: 0 })).toThrow('The byte log capacity must be a positive integer.')
})
