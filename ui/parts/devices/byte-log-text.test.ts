import { expect, it } from 'vitest'
import type { ByteLogEntry } from '#core/devices/records.ts'
import { byteLogFileName, byteLogText, byteLogTime } from './byte-log-text.ts'

it('writes the log with the names of the devices that are still known', () => {
  const entry = (deviceId: string, direction: 'tx' | 'rx'): ByteLogEntry => ({
    at: Date.UTC(2026, 0, 5, 4, 7, 9, 8),
    deviceId,
    direction,
    characteristic: '2ad9',
    hex: '05 c8 00',
  })
  const text = byteLogText([entry('a', 'tx'), entry('gone', 'rx')], (id) => (id === 'a' ? 'Trainer' : id))
  expect(text).toBe(
    '2026-01-05T04:07:09.008Z  TX  Trainer  2ad9  05 c8 00\n2026-01-05T04:07:09.008Z  RX  gone  2ad9  05 c8 00',
  )
  expect(byteLogFileName(new Date(2026, 0, 5, 4, 7, 9))).toBe('ormelo-byte-log-20260105-040709.txt')
  expect(byteLogTime(new Date(2026, 0, 5, 4, 7, 9, 8).getTime())).toBe('04:07:09.008')
})
