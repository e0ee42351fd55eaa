import { errorMessageOf } from '#core/base/errors.ts'

export interface LibraryFile {
  readonly name: string
  readonly text: string
}

export interface ImportReport {
  readonly scanned: number
  readonly added: number
  readonly updated: number
  readonly unchanged: number
  readonly failed: number
  readonly failures: readonly { readonly name: string; readonly message: string }[]
}

/** What became of one file. */
export interface FileOutcome {
  readonly name: string
  readonly outcome: 'added' | 'updated' | 'unchanged' | 'failed'
  readonly message?: string
}

export function failedFile(name: string, error: unknown): FileOutcome {
  return { name, outcome: 'failed', message: errorMessageOf(error) }
}

export function importReport(files: readonly FileOutcome[]): ImportReport {
  const count = (outcome: FileOutcome['outcome']) => files.filter((file) => file.outcome === outcome).length
  return {
    scanned: files.length,
    added: count('added'),
    updated: count('updated'),
    unchanged: count('unchanged'),
    failed: count('failed'),
    failures: files.flatMap(({ name, message }) => (message === undefined ? [] : { name, message })),
  }
}
