import {
  appendFileSync,
  closeSync,
  fstatSync,
  mkdirSync,
  openSync,
  readSync,
  renameSync,
  statSync,
} from 'node:fs'
import { join } from 'node:path'

interface LogFileOptions {
  readonly dir: string
  readonly name?: string
  readonly maxBytes?: number
  readonly now?: () => Date
}

export interface LogFile {
  readonly path: string
  /** Never throws: a log that can't be written goes silent. */
  write(text: string): void
  /** The last whole lines, at most so many bytes, of this file and the one before it. */
  tail(bytes: number): string
}

/** The time that a line of the device service already begins with. */
const leadingTime = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}/

export function createLogFile({
  dir,
  name = 'ormelo',
  maxBytes = 10_485_760,
  now = () => new Date(),
}: LogFileOptions): LogFile {
  const path = join(dir, `${name}.log`)
  const oldPath = join(dir, `${name}.old.log`)
  let broken = false
  let size = 0

  try {
    mkdirSync(dir, { recursive: true })
    size = sizeOf(path)
  } catch {
    broken = true
  }

  /** Where another program holds the file for a moment, as on Windows, it goes on growing until the next turn. */
  const startAnew = () => {
    try {
      renameSync(path, oldPath)
    } catch {}
  }

  return {
    path,
    write(text) {
      if (broken) return
      const line = `${leadingTime.test(text) ? '' : `${now().toISOString()} `}${text.endsWith('\n') ? text : `${text}\n`}`
      const lineSize = Buffer.byteLength(line)
      try {
        // another start may have begun the next file meanwhile
        if (size + lineSize > maxBytes) size = sizeOf(path)
        if (size > 0 && size + lineSize > maxBytes) {
          size = 0
          startAnew()
        }
        appendFileSync(path, line)
        size += lineSize
      } catch {
        broken = true
      }
    },
    tail(bytes) {
      const newest = readEnd(path, bytes)
      const older = readEnd(oldPath, bytes - newest.length)
      const end = Buffer.concat([older, newest])
      if (end.length < bytes) return end.toString('utf8')
      const firstNewline = end.indexOf('\n')
      return firstNewline === -1 ? '' : end.toString('utf8', firstNewline + 1)
    },
  }
}

function sizeOf(path: string): number {
  return statSync(path, { throwIfNoEntry: false })?.size ?? 0
}

function readEnd(path: string, bytes: number): Buffer {
  if (bytes <= 0) return Buffer.alloc(0)
  try {
    const file = openSync(path, 'r')
    try {
      const { size } = fstatSync(file)
      const end = Buffer.alloc(Math.min(bytes, size))
      const length = readSync(file, end, 0, end.length, size - end.length)
      return end.subarray(0, length)
    } finally {
      closeSync(file)
    }
  } catch {
    return Buffer.alloc(0)
  }
}
