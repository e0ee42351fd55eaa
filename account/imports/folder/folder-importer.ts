import { sep } from 'node:path'
import { instantOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import type { Clock } from '#core/base/scheduler.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import type { ArchiveChoice, ServiceOf } from '#core/contract/account-calls.ts'
import type { FolderArrival, FolderStatus } from '#core/contract/records/session-state.ts'
import { giveWay } from '../../database/give-way.ts'
import type { SettingsStore } from '../../database/settings-store.ts'
import type { SqlAccess } from '../../database/sql-access.ts'
import type { WorkoutStore } from '../../library/workout-store.ts'
import type { Log } from '../../log.ts'
import type { RidesService } from '../../rides/rides-service.ts'
import { openRideImport, type RideImport } from '../ride-import.ts'
import { throttled } from '../throttled.ts'
import { createArchiveBatches, stravaArchiveOf } from './archive-batches.ts'
import { batchSummaries, liveBatchId, withArrivals } from './arrival-batches.ts'
import { bringFile } from './bring-file.ts'
import { createFolderState } from './folder-state.ts'
import { watchFolders } from './folder-watcher.ts'
import { arrivalKind, fileKey, type LocalFile, listLocalFiles, openLocalFile } from './local-file.ts'

/** Brings in the rides and workouts that appear in folders of the computer. */
interface FolderImporter extends Omit<ServiceOf<'folder'>, 'status'> {
  status(): Promise<FolderStatus>
  start(): Promise<void>
  /** Resolves when the file under way is done. The rest comes in after the next start. */
  close(): Promise<void>
}

/** What the computer gives. */
export interface FolderSetup {
  readonly homeDir: string
  /** Watched until the rider chooses another one. */
  readonly defaultFolder: string
  /** Where Zwift keeps its rides, when it is on this computer. */
  readonly zwiftFolder?: string | undefined
  /** Both answer a path, or nothing when the rider cancelled. */
  pickFolder(): Promise<string | undefined>
  pickArchive(): Promise<string | undefined>
}

export interface FolderImporterOptions {
  readonly db: SqlAccess
  readonly settings: SettingsStore
  readonly workouts: WorkoutStore
  readonly rides: Pick<RidesService, 'delete'>
  /** Owns the workouts that come in. */
  readonly userId: EntityId
  readonly setup: FolderSetup
  /** Resolves when a file may be read, and at once when the signal ends the wait. */
  ready(signal: AbortSignal): Promise<void>
  emit(status: FolderStatus): void
  onSaved(kinds: readonly FolderArrival['kind'][]): void
  readonly clock: Clock
  readonly log: Log
}

const noticeMs = 2_000
/** What came in is noted in groups, since each note writes the whole list. */
const notedAtOnce = 25

export function createFolderImporter(options: FolderImporterOptions): FolderImporter {
  const { db, setup, workouts, rides, clock, log } = options
  const state = createFolderState(options.settings)
  const inTurn = serialQueue()
  const closing = new AbortController()
  const { signal } = closing
  let stopWatching = () => {}

  const at = () => instantOf(clock.now())
  const inBackground = (what: string, task: () => Promise<unknown>) => {
    inTurn(task).catch((error: unknown) => log(`folder: ${what}`, error))
  }
  const openSession = () => openRideImport(db, { source: 'file', now: clock.now })
  const watchedFolders = async () => {
    const chosen = (await state.get('path')) ?? setup.defaultFolder
    const { zwiftFolder } = setup
    const alsoZwift = zwiftFolder !== undefined && zwiftFolder !== chosen && (await state.get('zwift'))
    return alsoZwift ? [chosen, zwiftFolder] : [chosen]
  }
  const watchedFiles = async () => (await Promise.all((await watchedFolders()).map(listLocalFiles))).flat()

  const status = async (): Promise<FolderStatus> => {
    const [folder = setup.defaultFolder] = await watchedFolders()
    const isInHome = folder === setup.homeDir || folder.startsWith(`${setup.homeDir}${sep}`)
    return present({
      watching: await state.get('watching'),
      folder: isInHome ? `~${folder.slice(setup.homeDir.length)}` : folder,
      zwift: setup.zwiftFolder === undefined ? undefined : { watching: await state.get('zwift') },
      backlog: (await state.get('backlog')).length,
      batches: batchSummaries(await state.get('arrivals')),
    })
  }

  const savedKinds = new Set<FolderArrival['kind']>()
  const notices = throttled(
    () => {
      if (savedKinds.size > 0) options.onSaved([...savedKinds])
      savedKinds.clear()
      status()
        .then(options.emit)
        .catch((error: unknown) => log('folder: could not tell the page', error))
    },
    noticeMs,
    clock,
  )
  const tellNow = () => {
    notices.poke()
    notices.flush()
  }

  /** Only now are the files seen: what was cut short before is read again. */
  const note = async (arrivals: readonly FolderArrival[], keys: readonly string[]) => {
    if (arrivals.length > 0) {
      await state.change('arrivals', (known) => withArrivals(known, arrivals.toReversed()))
    }
    await state.markSeen(keys)
    for (const { outcome, kind } of arrivals) if (outcome === 'added') savedKinds.add(kind)
    notices.poke()
  }

  const bringOne = (file: LocalFile, session: RideImport, batchId: string) =>
    bringFile(file, { workouts, userId: options.userId, session, batchId, now: at, log })
  const archives = createArchiveBatches({
    db,
    state,
    openSession: (passDeletedSince) =>
      openRideImport(db, { source: 'strava', passDeletedSince, now: clock.now }),
    note: (arrivals) => note(arrivals, []),
    takeBack: (batchId) => takeBack((arrival) => arrival.batchId === batchId),
    ready: options.ready,
    signal,
    now: at,
    log,
  })

  const bringWatched = async (file: LocalFile) => {
    const key = fileKey(file)
    const isKnown = async () =>
      (await state.get('seen')).includes(key) || (await state.get('backlog')).includes(key)
    if (signal.aborted || (await isKnown())) return
    await options.ready(signal)
    if (signal.aborted) return
    if (arrivalKind(file.name) === 'archive') {
      await archives.bring(file)
      return
    }
    const batchId = liveBatchId(await state.get('arrivals'), clock.now())
    await note([await bringOne(file, openSession(), batchId)], [key])
  }

  const bringBacklog = async () => {
    const waiting = new Set(await state.get('backlog'))
    if (waiting.size === 0) return
    const files = await watchedFiles()
    const session = openSession()
    const batchId = `backlog:${at()}`
    let arrivals: FolderArrival[] = []
    const noteAll = async () => {
      await note(
        arrivals,
        arrivals.map(({ id }) => id),
      )
      arrivals = []
    }
    for (const file of files.filter((found) => waiting.has(fileKey(found)))) {
      await options.ready(signal)
      if (signal.aborted) break
      if (arrivalKind(file.name) === 'archive') {
        await archives
          .bring(file)
          .catch((error: unknown) => log(`folder: could not bring in ${file.name}`, error))
      } else arrivals.push(await bringOne(file, session, batchId))
      if (arrivals.length >= notedAtOnce) await noteAll()
    }
    await noteAll()
    if (signal.aborted) return
    // the others are gone, or were changed since
    await state.change('backlog', (backlog) => backlog.filter((key) => !waiting.has(key)))
    tellNow()
  }

  /** What lies in folders that nobody watched so far waits for the rider. */
  const addToBacklog = async (files: readonly LocalFile[], cameUnwatched = false) => {
    const known = new Set([...(await state.get('seen')), ...(await state.get('backlog'))])
    const unknown = files.filter((file) => !known.has(fileKey(file)))
    const waiting: string[] = []
    const passed: string[] = []
    for (const file of unknown) {
      const isWanted =
        arrivalKind(file.name) !== 'archive' || (cameUnwatched && (await stravaArchiveOf(file)) !== undefined)
      if (isWanted) waiting.push(fileKey(file))
      else passed.push(fileKey(file))
    }
    if (waiting.length > 0) await state.change('backlog', (backlog) => [...backlog, ...waiting])
    await state.markSeen(passed)
  }

  const watchAgain = async () => {
    stopWatching()
    if (signal.aborted || !(await state.get('watching'))) return
    const folders = await watchedFolders()
    // another call may have begun to watch meanwhile
    stopWatching()
    stopWatching = watchFolders(
      folders,
      (file) => inBackground('a watched file went wrong', () => bringWatched(file)),
      clock,
    )
  }

  const takeBack = async (isWanted: (arrival: FolderArrival) => boolean) => {
    const arrivals = (await state.get('arrivals')).filter(
      (arrival) => isWanted(arrival) && arrival.outcome === 'added',
    )
    if (arrivals.length === 0) return
    const undone = new Set<string>()
    try {
      for (const { id, kind, rideId, workoutId } of arrivals) {
        if (rideId) await rides.delete(rideId)
        if (workoutId) await workouts.remove(workoutId)
        undone.add(id)
        savedKinds.add(kind)
        await giveWay()
      }
    } finally {
      await state.change('arrivals', (known) =>
        known.map((arrival) =>
          undone.has(arrival.id) && arrival.outcome === 'added' ? { ...arrival, outcome: 'undone' } : arrival,
        ),
      )
      tellNow()
    }
  }

  return {
    status,
    async choose() {
      const folder = await setup.pickFolder()
      if (folder === undefined) return
      await state.set('path', folder)
      await state.set('backlog', [])
      if (await state.get('watching')) await addToBacklog(await listLocalFiles(folder))
      await watchAgain()
      tellNow()
    },
    async chooseArchive(): Promise<ArchiveChoice> {
      const path = await setup.pickArchive()
      const file = path === undefined ? undefined : await openLocalFile(path)
      if (!file) return { outcome: 'cancelled' }
      const report = await inTurn(async () => {
        await options.ready(signal)
        return archives.bring(file)
      })
      if (!report) return { outcome: 'not-archive' }
      tellNow()
      return {
        outcome: 'done',
        added: report.added,
        present: report.present,
        notRides: report.notRides + report.noFile,
        failed: report.failed.length + report.otherFormat,
      }
    },
    async set({ watching, zwift }) {
      const [chosen = setup.defaultFolder] = await watchedFolders()
      const [wasWatching, hadZwift] = [await state.get('watching'), await state.get('zwift')]
      if (watching !== undefined) await state.set('watching', watching)
      if (watching && !wasWatching) await addToBacklog(await listLocalFiles(chosen))
      if (watching === false) await state.set('backlog', [])
      if (zwift !== undefined && setup.zwiftFolder !== undefined) {
        await state.set('zwift', zwift)
        if (zwift && !hadZwift && (await state.get('watching')))
          await addToBacklog(await listLocalFiles(setup.zwiftFolder))
      }
      await watchAgain()
      tellNow()
    },
    bringBacklog: () => inTurn(bringBacklog),
    undo: (arrivalId) => takeBack(({ id }) => id === arrivalId),
    async undoBatch(batchId) {
      await archives.stop(batchId)
      await takeBack((arrival) => arrival.batchId === batchId)
    },
    async batch(batchId, offset, limit) {
      const arrivals = (await state.get('arrivals')).filter((arrival) => arrival.batchId === batchId)
      return { items: arrivals.toReversed().slice(offset, offset + limit), total: arrivals.length }
    },
    async start() {
      const archive = await archives.cutShort()
      if (archive) {
        inBackground('could not go on with an archive', async () => {
          await options.ready(signal)
          if (!signal.aborted) await archive()
        })
      }
      if (!(await state.get('watching'))) return
      await watchAgain()
      const files = await watchedFiles()
      await addToBacklog(files, true)
      // what waited may be gone by now, or may have been half written when it was found
      const there = new Set(files.map(fileKey))
      await state.change('backlog', (backlog) => backlog.filter((key) => there.has(key)))
      notices.poke()
    },
    async close() {
      closing.abort()
      stopWatching()
      notices.cancel()
      await inTurn(() => {})
    },
  }
}
