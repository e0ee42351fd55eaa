import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import type { LogFile } from './log-file.ts'

export interface AppLogTail {
  readonly gzipBase64: string
  /** The length before compression. */
  readonly bytes: number
}

/** The end of the log as a problem report carries it, or nothing when the log is empty. */
export async function appLogTail(log: LogFile, bytes: number): Promise<AppLogTail | undefined> {
  const tail = Buffer.from(log.tail(bytes), 'utf8')
  if (tail.length === 0) return undefined
  const zipped = await promisify(gzip)(tail)
  return { gzipBase64: zipped.toString('base64'), bytes: tail.length }
}
