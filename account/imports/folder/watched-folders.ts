import { sep } from 'node:path'
import type { Scheduler } from '#core/base/scheduler.ts'
import type { FolderState } from './folder-state.ts'
import { watchFolders } from './folder-watcher.ts'
import { type LocalFile, listLocalFiles } from './local-file.ts'

interface WatchedFolders {
  /** The one that the rider chose, or the usual one. */
  chosen(): Promise<string>
  /** The same, as they read it. */
  shown(): Promise<string>
  files(): Promise<readonly LocalFile[]>
  /** Begins anew, when folders are to be watched at all. */
  watch(): Promise<void>
  stop(): void
}

interface WatchedFoldersOptions {
  readonly state: FolderState
  readonly homeDir: string
  readonly defaultFolder: string
  readonly zwiftFolder?: string | undefined
  onFile(file: LocalFile): void
  /** A folder is back that was away for a while. */
  onReturn(): void
  readonly scheduler: Scheduler
}

export function createWatchedFolders(options: WatchedFoldersOptions): WatchedFolders {
  const { state, homeDir, defaultFolder, zwiftFolder, onFile, onReturn, scheduler } = options
  let isStopped = false
  let stopWatching = () => {}

  const chosen = async () => (await state.get('path')) ?? defaultFolder
  const all = async () => {
    const folder = await chosen()
    const alsoZwift = zwiftFolder !== undefined && zwiftFolder !== folder && (await state.get('zwift'))
    return alsoZwift ? [folder, zwiftFolder] : [folder]
  }

  return {
    chosen,
    async shown() {
      const folder = await chosen()
      const isInHome = folder === homeDir || folder.startsWith(`${homeDir}${sep}`)
      return isInHome ? `~${folder.slice(homeDir.length)}` : folder
    },
    files: async () => (await Promise.all((await all()).map(listLocalFiles))).flat(),
    async watch() {
      stopWatching()
      if (!(await state.get('watching'))) return
      const folders = await all()
      // another call may have begun to watch meanwhile
      stopWatching()
      if (isStopped) return
      const watch = watchFolders(folders, onFile, { scheduler, onReturn })
      stopWatching = watch.stop
      await watch.begun
    },
    stop() {
      isStopped = true
      stopWatching()
    },
  }
}
