import {
  createFolderImporter,
  type FolderImporterOptions,
  type FolderSetup,
} from '#account/imports/folder/folder-importer.ts'
import type { AccountSync } from '#account/sync/account-sync.ts'
import type { ReadableValue } from '#core/base/observable-value.ts'
import { untilValue } from '#core/base/until-value.ts'
import type { FolderStatus, SiteImportStatus } from '#core/contract/records/session-state.ts'
import type { AccountParts } from './account-services.ts'

/** What the shell gives the imports of an account. */
export interface ImportSetup {
  readonly folder?: FolderSetup | undefined
}

export interface ImportEvents {
  import(status: SiteImportStatus): void
  folder(status: FolderStatus): void
}

export interface AccountImports extends Pick<AccountParts, 'folder' | 'siteImports'> {
  /** Resolves when no import uses the database any more. */
  close(): Promise<void>
}

export interface AccountImportOptions
  extends Pick<FolderImporterOptions, 'db' | 'settings' | 'workouts' | 'rides' | 'userId' | 'clock' | 'log'> {
  readonly setup: ImportSetup
  readonly sync: Pick<AccountSync, 'firstPull' | 'poke'>
  readonly riding: ReadableValue<boolean>
  readonly emit: ImportEvents
  applied(entities: readonly string[]): Promise<void>
}

/** Every way that rides come in from outside, over one account's open data. */
export function openAccountImports(options: AccountImportOptions): AccountImports {
  const { setup, sync, riding, emit, applied, log } = options
  const onSaved = (entities: readonly string[]) => {
    sync.poke()
    applied(entities).catch((error: unknown) => log('could not tell of rides that came in', error))
  }
  const folder =
    setup.folder &&
    createFolderImporter({
      ...options,
      setup: setup.folder,
      async ready(signal) {
        // before, every ride of the rider's other computers would come in once more
        await untilValue(sync.firstPull, true, signal)
        await untilValue(riding, false, signal)
      },
      emit: emit.folder,
      onSaved,
    })
  folder?.start().catch((error: unknown) => log('folder: could not start watching', error))

  return {
    folder,
    async close() {
      await folder?.close()
    },
  }
}
