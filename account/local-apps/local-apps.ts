import { access, copyFile, mkdtemp, readdir, readFile, rm, stat } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { dayMs } from '#core/base/days.ts'
import type {
  FoundLocalApps,
  LocalAppRide,
  TrainerRoadRead,
  ZwiftListing,
} from '#core/contract/records/local-app-records.ts'
import { ftpRideDays } from '#core/training/ftp/ftp-from-rides.ts'
import { estimateTrainerRoadFtp } from '#core/training/ftp/trainerroad-ftp.ts'
import { giveWay } from '../database/give-way.ts'
import { isRefused } from '../imports/passing-failure.ts'
import { readMemberRow, readTrainerRoadMember } from './trainer-road-member.ts'
import { readWorkoutRecord } from './workout-record.ts'
import { readZwiftActivity } from './zwift-activity.ts'

/** Reads what other training applications on this computer know of the rider, and changes nothing of theirs. */
export interface LocalApps {
  detect(): Promise<FoundLocalApps>
  readTrainerRoad(): Promise<TrainerRoadRead>
  listZwift(): Promise<ZwiftListing>
  /** Of names that the last listing held. */
  readZwift(names: readonly string[]): Promise<readonly LocalAppRide[]>
}

/** Where these applications lie and keep their data. */
interface LocalAppRoots {
  readonly home: string
  readonly applications: string
}

export function createLocalApps({ home, applications }: LocalAppRoots, now = Date.now): LocalApps {
  const support = join(home, 'Library', 'Application Support')
  const trainerRoadData = join(support, 'TrainerRoad', 'electron-Production')
  const activities = join(home, 'Documents', 'Zwift', 'Activities')
  let listed: ReadonlySet<string> = new Set()

  const detect = async () => ({
    trainerroad:
      (await exists(join(applications, 'TrainerRoad.app'))) || (await exists(join(support, 'TrainerRoad'))),
    zwift: (await exists(join(applications, 'Zwift.app'))) || (await exists(join(support, 'Zwift'))),
  })

  const readTrainerRoad = async (): Promise<TrainerRoadRead> => {
    if (!(await exists(trainerRoadData))) return { state: 'absent' }
    try {
      const member = readTrainerRoadMember(await copiedMemberRow(trainerRoadData))
      const rides = member && (await readWorkoutRecords(join(trainerRoadData, 'WorkoutRecords'), now()))
      return rides ? { state: 'read', member, rides } : { state: 'not_recognised' }
    } catch {
      return { state: 'not_recognised' }
    }
  }

  /** The rides of Zwift are only of use where TrainerRoad has no better word on the rider's FTP. */
  const isZwiftWanted = async () => {
    const found = await detect()
    if (!found.zwift || !found.trainerroad) return found.zwift
    const answer = await readTrainerRoad()
    if (answer.state !== 'read') return true
    const ftp = estimateTrainerRoadFtp(answer.member, answer.rides, now())
    return ftp.state === 'none' || ftp.rides === 0
  }

  return {
    detect,
    readTrainerRoad,
    async listZwift() {
      if (!(await isZwiftWanted())) return { state: 'absent' }
      try {
        const files = await readdir(activities)
        listed = new Set(files)
        return { state: 'listed', files }
      } catch (error) {
        return { state: isRefused(error) ? 'refused' : 'absent' }
      }
    },
    async readZwift(names) {
      const rides: LocalAppRide[] = []
      for (const name of names) {
        if (!listed.has(name) || /[/\\]/.test(name) || !/\.fit$/i.test(name)) continue
        const bytes = await readFile(join(activities, name)).catch(() => undefined)
        await giveWay()
        const ride = bytes && readZwiftActivity(bytes)
        if (ride) rides.push(ride)
      }
      return rides
    },
  }
}

/** From a copy: the other application may be running, and its files are neither locked nor written. */
async function copiedMemberRow(folder: string): Promise<ReturnType<typeof readMemberRow>> {
  const copy = await mkdtemp(join(tmpdir(), 'ormelo-local-apps-'))
  try {
    const name = 'container.sqlite'
    await copyFile(join(folder, name), join(copy, name))
    await copyFile(join(folder, `${name}-wal`), join(copy, `${name}-wal`)).catch(() => undefined)
    return readMemberRow(join(copy, name))
  } finally {
    await rm(copy, { recursive: true, force: true })
  }
}

/** Nothing when most of the files are in a form that nobody here knows. */
async function readWorkoutRecords(folder: string, now: number): Promise<readonly LocalAppRide[] | undefined> {
  const names = await readdir(folder).catch(() => [])
  const rides: LocalAppRide[] = []
  let unknown = 0
  for (const name of names) {
    if (!/\.txt$/i.test(name)) continue
    const path = join(folder, name)
    const modifiedAt = await stat(path).then(
      ({ mtimeMs }) => mtimeMs,
      () => 0,
    )
    if (modifiedAt < now - ftpRideDays * dayMs) continue
    const text = await readFile(path, 'utf8').catch(() => undefined)
    if (text === undefined) continue
    await giveWay()
    const ride = readWorkoutRecord(text)
    if (ride === 'not_recognised') unknown += 1
    else if (ride !== 'empty') rides.push(ride)
  }
  return unknown > 0 && unknown >= rides.length ? undefined : rides
}

function exists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  )
}
