import { readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import type { PickedFile } from '#core/contract/bridge.ts'

/** How the page's files reach the disk, and files from the disk reach the page. */
export interface FileService {
  /** Nothing when the rider cancelled. */
  pick(extensions: readonly string[]): Promise<PickedFile | undefined>
  save(name: string, bytes: Uint8Array): Promise<string | undefined>
  reveal(name: string): Promise<void>
}

/** Both answer a path, or nothing when the rider cancelled. */
interface FileDialogs {
  openFile(extensions: readonly string[]): Promise<string | undefined>
  saveFile(name: string): Promise<string | undefined>
}

type ShowInFolder = (path: string) => Promise<void>

export function dialogFiles(dialogs: FileDialogs, showInFolder: ShowInFolder): FileService {
  const saved = rememberSaved(showInFolder)
  return {
    async pick(extensions) {
      const path = await dialogs.openFile(extensions)
      return path === undefined ? undefined : { name: basename(path), bytes: await readFile(path) }
    },
    async save(name, bytes) {
      const path = await dialogs.saveFile(basename(name))
      return path === undefined ? undefined : saved.write(path, bytes)
    },
    reveal: saved.reveal,
  }
}

/** In place of the dialogs, for tests: one folder to pick from and to save into. */
export function folderFiles(folder: string, showInFolder: ShowInFolder): FileService {
  const saved = rememberSaved(showInFolder)
  return {
    async pick(extensions) {
      const endings = extensions.map((extension) => `.${extension.toLowerCase()}`)
      const found = (await readdir(folder)).filter((name) =>
        endings.some((ending) => name.toLowerCase().endsWith(ending)),
      )
      const [name] = found
      if (name === undefined || found.length > 1) {
        const expected = extensions.map((extension) => `.${extension}`).join(', ')
        throw new Error(`ORMELO_E2E_FILES_DIR must hold exactly one of ${expected}; found ${found.length}`)
      }
      return { name, bytes: await readFile(join(folder, name)) }
    },
    save: (name, bytes) => saved.write(join(folder, basename(name)), bytes),
    reveal: saved.reveal,
  }
}

/** The page knows a saved file by its name alone; only what was saved in this run can be shown. */
function rememberSaved(showInFolder: ShowInFolder) {
  const paths = new Map<string, string>()
  return {
    async write(path: string, bytes: Uint8Array) {
      await writeFile(path, bytes).catch((error: NodeJS.ErrnoException) => {
        // of a full disk the rider hears in the same words everywhere
        if (error.code === 'ENOSPC') throw error
        throw new Error(`Ormelo can’t write to ${dirname(path)}. Choose another folder.`, { cause: error })
      })
      const name = basename(path)
      paths.set(name, path)
      return name
    },
    async reveal(name: string) {
      const path = paths.get(name)
      if (path === undefined) throw new Error(`${name} was not saved in this session`)
      const isThere = await stat(path).then(
        () => true,
        () => false,
      )
      if (!isThere) throw new Error(`${name} is no longer where it was saved`)
      await showInFolder(path)
    },
  }
}
