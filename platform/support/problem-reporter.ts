import { clipText } from '#core/base/clip-text.ts'
import { type EntityId, newId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import type { AppInfo } from '#core/contract/bridge.ts'
import type { ProblemReport, ReportReceipt, ReportStall } from '#core/contract/records/activity-records.ts'
import type { ByteLogEntry, DropoutRecord, PairedDevice, StallRecord } from '#core/devices/records.ts'
import type { DevicesClient } from '../devices/devices-client.ts'
import { packByteLog } from './packed-byte-log.ts'
import { describeReportDevice } from './report-device.ts'

/** Sends what the rider says of a problem, with what the devices did in the minutes before it. */
export interface ProblemReporter {
  send(problem: Problem): Promise<SentReport>
  dispose(): void
}

interface Problem {
  readonly where: ProblemReport['where']
  /** The same for every attempt at one report. */
  readonly id?: EntityId
  readonly note?: string
  /** When the rider began to report it, in epoch milliseconds. */
  readonly openedAt?: number
  readonly rideId?: EntityId
  readonly workoutId?: EntityId
}

interface SentReport {
  readonly id: EntityId
  /** Of the rider's trainer, else of their first device. */
  readonly family?: string
  readonly tested?: boolean
}

interface ProblemReporterOptions {
  readonly devices?: Pick<DevicesClient, 'paired' | 'trainer' | 'readByteLog'>
  readonly info: Pick<AppInfo, 'version' | 'platform'>
  readonly deliver: (report: ProblemReport) => Promise<ReportReceipt>
  readonly now?: () => number
}

const windowMs = 600_000
const maxRecords = 50
const maxDevices = 10

export function createProblemReporter(options: ProblemReporterOptions): ProblemReporter {
  const { devices, info, deliver, now = Date.now } = options
  const records = devices ? collectRecords(devices) : { dropouts: () => [], stalls: () => [], stop() {} }

  async function readByteLog(): Promise<readonly ByteLogEntry[]> {
    try {
      return (await devices?.readByteLog()) ?? []
    } catch (error) {
      // the Bluetooth service may be the very problem
      console.error('[support] could not read the byte log', error)
      return []
    }
  }

  return {
    dispose: records.stop,
    async send({ where, id = newId('problemReport', now()), note = '', openedAt = now(), ...about }) {
      const isRecent = (at: number) => at >= openedAt - windowMs && at <= openedAt
      const nameOf = logNames()
      const described = (devices?.paired.get() ?? [])
        .slice(0, maxDevices)
        .map((device) => describeReportDevice(device, nameOf(device.id)))
      const log = (await readByteLog()).filter((entry) => isRecent(entry.at))
      const { rideId, workoutId } = about
      const { id: receipt } = await deliver(
        present<ProblemReport>({
          id,
          where,
          note: note.trim().slice(0, 2000) || undefined,
          app: { version: clipText(info.version, 40) || 'unknown', platform: info.platform },
          devices: described,
          byteLog: await packByteLog(log, nameOf),
          records: {
            dropouts: records
              .dropouts()
              .filter((dropout) => isRecent(dropout.startedAt))
              .map(({ deviceId, ...dropout }) => ({ ...dropout, device: nameOf(deviceId) })),
            stalls: records.stalls().filter((stall) => isRecent(stall.startedAt)),
          },
          rideId,
          workoutId,
        }),
      )
      const told = described.find(({ kinds }) => kinds.includes('trainer')) ?? described[0]
      return { id: receipt, ...(told ? { family: told.family, tested: told.tested } : {}) }
    },
  }
}

/** A device's name throughout one report: its own could name the rider. */
function logNames(): (deviceId: string) => string {
  const names = new Map<string, string>()
  return (deviceId) => {
    const name = names.get(deviceId) ?? `d${names.size}`
    names.set(deviceId, name)
    return name
  }
}

type SeenDropout = DropoutRecord & { readonly deviceId: string }

/** Remembers what went wrong with the devices: each of them only tells of the latest. */
function collectRecords({ paired, trainer }: Pick<DevicesClient, 'paired' | 'trainer'>) {
  let dropouts: readonly SeenDropout[] = []
  let stalls: readonly ReportStall[] = []

  function takeDropouts(devices: readonly PairedDevice[]): void {
    for (const { id: deviceId, lastDropout } of devices) {
      if (!lastDropout) continue
      const dropout = { ...wholeDropout(lastDropout), deviceId }
      const isKnown = dropouts.some(
        (known) => known.deviceId === deviceId && known.startedAt === dropout.startedAt,
      )
      if (!isKnown) dropouts = [...dropouts, dropout].slice(-maxRecords)
    }
  }
  function takeStall(latest: StallRecord | undefined): void {
    if (!latest) return
    const stall = wholeStall(latest)
    // a stall that goes on is told again, grown
    const others = stalls.filter((known) => known.startedAt !== stall.startedAt)
    stalls = [...others, stall].slice(-maxRecords)
  }

  takeDropouts(paired.get())
  takeStall(trainer.get().lastStallRelease)
  const stops = [
    paired.subscribe(takeDropouts),
    trainer.subscribe(({ lastStallRelease }) => takeStall(lastStallRelease)),
  ]
  return {
    dropouts: () => dropouts,
    stalls: () => stalls,
    stop() {
      for (const stop of stops) stop()
    },
  }
}

function wholeDropout(dropout: DropoutRecord): DropoutRecord {
  const { startedAt, nameMs, reconnectMs, gapMs } = dropout
  return {
    ...dropout,
    startedAt: Math.round(startedAt),
    nameMs: Math.round(nameMs),
    gapMs: Math.round(gapMs),
    ...(reconnectMs === undefined ? {} : { reconnectMs: Math.round(reconnectMs) }),
  }
}

function wholeStall(stall: StallRecord): ReportStall {
  const { startedAt, backOnTargetMs } = stall
  return {
    ...stall,
    startedAt: Math.round(startedAt),
    ...(backOnTargetMs === undefined ? {} : { backOnTargetMs: Math.round(backOnTargetMs) }),
  }
}
