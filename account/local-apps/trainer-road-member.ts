import type { TrainerRoadMember } from '#core/contract/records/local-app-records.ts'
import { readForeignDatabase } from '../database/read-foreign-database.ts'

type MemberRow = Readonly<Record<string, unknown>>

const highestFtp = 2_000
const ticksTo1970 = 621_355_968_000_000_000n
const ticksInMs = 10_000n

/** The one member of a database, or nothing when it holds none, several or something else. */
export function readMemberRow(path: string): MemberRow | undefined {
  try {
    const sql = 'SELECT ftp, ftpUpdated, hasCompletedRampTest FROM Member LIMIT 2'
    const rows = readForeignDatabase(path, sql)
    return rows.length === 1 ? rows[0] : undefined
  } catch {
    return undefined
  }
}

/** Nothing for a row in a form that nobody here knows. */
export function readTrainerRoadMember(row: MemberRow | undefined): TrainerRoadMember | undefined {
  const { ftp, ftpUpdated, hasCompletedRampTest } = row ?? {}
  if ([ftp, ftpUpdated, hasCompletedRampTest].includes(undefined)) return undefined
  const tested = hasCompletedRampTest === null ? 0 : Number(hasCompletedRampTest)
  if (tested !== 0 && tested !== 1) return undefined
  const member = { hasCompletedRampTest: tested === 1 }
  const watts = Number(ftp)
  if (ftp === null || watts === 0) return member
  if (!Number.isInteger(watts) || watts < 0 || watts > highestFtp) return undefined
  if (ftpUpdated === null) return { ...member, ftp: watts }
  const ftpSetAt = ticksToInstant(ftpUpdated)
  return ftpSetAt === undefined ? undefined : { ...member, ftp: watts, ftpSetAt }
}

/** Ticks of 100 nanoseconds since the year 1. */
function ticksToInstant(ticks: unknown): string | undefined {
  if (!/^\d{1,20}$/.test(String(ticks))) return undefined
  const date = new Date(Number((BigInt(String(ticks)) - ticksTo1970) / ticksInMs))
  const year = date.getUTCFullYear()
  return year >= 2000 && year <= 2100 ? date.toISOString() : undefined
}
