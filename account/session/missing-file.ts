import { recordOf } from '#core/base/errors.ts'

export function isMissingFile(error: unknown): boolean {
  return recordOf(error)?.code === 'ENOENT'
}
