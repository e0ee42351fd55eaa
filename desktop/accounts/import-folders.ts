import { existsSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { FolderSetup } from '#account/imports/folder/folder-importer.ts'
import { askFolder } from '../shell/folder-dialog.ts'
import { platformFolders } from '../shell/folders.ts'

interface ImportFolderOptions {
  /** In place of the dialogs, for tests: the folder to choose, and to pick an archive from. */
  readonly testFolder?: string | undefined
  pickFile(extensions: readonly string[]): Promise<string | undefined>
}

/** Where rides and workouts of other programs appear on this computer. */
export function importFolders({ testFolder, pickFile }: ImportFolderOptions): FolderSetup {
  const { documents, downloads, appData } = platformFolders()
  const hasZwift = existsSync('/Applications/Zwift.app') || existsSync(join(appData, 'Zwift'))
  return {
    homeDir: homedir(),
    defaultFolder: downloads,
    zwiftFolder: hasZwift ? join(documents, 'Zwift', 'Activities') : undefined,
    async pickFolder() {
      return testFolder ?? askFolder('Choose a folder to bring rides and workouts in from', downloads)
    },
    async pickArchive() {
      if (testFolder === undefined) return pickFile(['zip'])
      const name = (await readdir(testFolder)).find((found) => found.toLowerCase().endsWith('.zip'))
      return name && join(testFolder, name)
    },
  }
}
