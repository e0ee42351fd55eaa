import { recordOf } from '#core/base/unknown-values.ts'

export function isMissingFile(error: unknown): boolean {
  return recordOf(error)?.code === 'ENOENT'
}
