import { gunzipSync } from 'node:zlib'
import { expect, it, vi } from 'vitest'
import { observable } from '#core/base/observable-value.ts'
import { ProblemReport } from '#core/contract/records/activity-records.ts'
import type { ByteLogEntry, DropoutRecord, PairedDevice, TrainerState } from '#core/devices/records.ts'
import { redactBleLogLine } from './ble-log-redaction.ts'
import { createProblemReporter } from './problem-reporter.ts'

const openedAt = Date.parse('2026-10-07T10:00:00.000Z')
const minute = 60_000

const device = (index: number, more: Partial<PairedDevice> = {}): PairedDevice => ({
  id: `device ${index}`,
  name: `Sensor ${index}`,
  kinds: ['heartRate'],
  capabilities: { drivers: ['hrs'] },
  info: {},
  roles: [],
  connection: 'connected',
  ...more,
})
const dropout = (startedAt: number): DropoutRecord => ({
  startedAt,
  cause: 'lost',
  nameMs: 2000.4,
  gapMs: 5000.6,
  recovered: true,
})

function bench(paired: readonly PairedDevice[], log: () => Promise<readonly ByteLogEntry[]>) {
  const delivered: ProblemReport[] = []
  const cells = {
    paired: observable(paired),
    trainer: observable<TrainerState>({ available: true, controlled: true, mode: 'erg' }),
  }
  const reporter = createProblemReporter({
    devices: { ...cells, readByteLog: log },
    info: { version: '1.2.0', platform: 'macos' },
    deliver: async (report) => {
      ProblemReport.parse(report)
      delivered.push(report)
      return { id: report.id }
    },
    now: () => openedAt,
  })
  return { ...cells, reporter, delivered }
}

it('a report tells what the devices did in the ten minutes before it', async () => {
  const kickr = {
    name: 'KICKR CORE',
    kinds: ['trainer', 'powerMeter'],
    info: { manufacturer: ' Wahoo ' },
  } as const
  const devices = Array.from({ length: 12 }, (_, index) => device(index, index === 3 ? kickr : {}))
  const line = (index: number, at: number, characteristic: string): ByteLogEntry => {
    return { at, deviceId: `device ${index}`, direction: 'rx', characteristic, hex: '01 02' }
  }
  const { reporter, delivered, paired, trainer } = bench(devices, async () => [
    line(1, openedAt - 10 * minute - 1, '2a63'),
    line(10, openedAt - minute, '2a63'),
    line(1, openedAt, '2A37'),
  ])
  for (const startedAt of [openedAt - 11 * minute, openedAt - 10 * minute, openedAt - 10 * minute + 0.2]) {
    paired.set(
      devices.map((each, index) => (index === 2 ? { ...each, lastDropout: dropout(startedAt) } : each)),
    )
  }
  for (const releases of [1, 2]) {
    const lastStallRelease = { startedAt: openedAt - minute, targetWatts: 250, loadWatts: 80, releases }
    trainer.set({ ...trainer.get(), lastStallRelease })
  }

  const sent = await reporter.send({ where: 'ride', openedAt, note: '  ', rideId: 'ride_1' })
  const [report] = delivered
  expect(sent).toEqual({ id: report?.id, family: 'wahoo-kickr', tested: false })
  expect(report).toMatchObject({ where: 'ride', rideId: 'ride_1', app: { version: '1.2.0' } })
  expect(report).not.toHaveProperty('note')
  expect(report?.devices.map(({ logName }) => logName)).toEqual([
    'd0',
    'd1',
    'd2',
    'd3',
    'd4',
    'd5',
    'd6',
    'd7',
    'd8',
    'd9',
  ])
  expect(report?.records).toEqual({
    dropouts: [{ ...dropout(openedAt - 10 * minute), nameMs: 2000, gapMs: 5001, device: 'd2' }],
    stalls: [{ startedAt: openedAt - minute, targetWatts: 250, loadWatts: 80, releases: 2 }],
  })
  const packed = gunzipSync(Buffer.from(report?.byteLog.gzipBase64 ?? '', 'base64')).toString()
  expect(JSON.parse(packed)).toEqual([
    { at: openedAt - minute, device: 'd10', direction: 'rx', characteristic: '2a63', hex: '01 02' },
  ])
  expect(report?.byteLog.entries).toBe(1)
})

it('a report goes out while the Bluetooth service is down', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const { reporter, delivered } = bench([], () => Promise.reject(new Error('It stopped.')))
  expect(await reporter.send({ where: 'nav', note: ' No trainer ' })).toEqual({ id: delivered[0]?.id })
  expect(delivered[0]).toMatchObject({ note: 'No trainer', devices: [], byteLog: { entries: 0 } })
  expect(logged).toHaveBeenCalledOnce()
  logged.mockRestore()
})

it('what a trainer says of the rider’s body is masked in the log', () => {
  const cases: [string, string, string, string][] = [
    // speed, cadence and power; then with the heart rate behind them
    ['2ad2', 'rx', '44 00 10 0e b4 00 c8 00', '44 00 10 0e b4 00 c8 00'],
    ['0x2AD2', 'rx', '44 02 10 0e b4 00 c8 00 8c', '44 02 10 0e b4 00 c8 00 xx'],
    ['2ad2', 'tx', '44 02 10 0e b4 00 c8 00 8c', '44 02 10 0e b4 00 c8 00 8c'],
    ['2a63', 'rx', '44 02 10 0e b4 00 c8 00 8c', '44 02 10 0e b4 00 c8 00 8c'],
    // no speed; energy, then the remaining time
    ['2ad2', 'rx', '01 09 0a 00 0b 00 0c 3c 00', '01 09 xx xx xx xx xx 3c 00'],
    ['2ad2', 'rx', '00 01 10 0e 0a 00', '00 01 xx xx xx xx'],
    ['somewhere', 'rx', '44 02 10', '44 02 10'],
  ]
  for (const [characteristic, direction, hex, told] of cases) {
    expect(redactBleLogLine(characteristic, direction, hex)).toEqual({ hex: told, redacted: told !== hex })
  }
})
