import { format } from 'node:util'
import type { LogFile } from './log-file.ts'

const prefixes = { log: '', info: '', warn: 'WARN ', error: 'ERROR ' } as const

/** Everything written to the console also goes to the log file. */
export function mirrorConsole(log: LogFile): void {
  for (const [level, prefix] of Object.entries(prefixes) as [keyof typeof prefixes, string][]) {
    const print = console[level].bind(console)
    console[level] = (...args: unknown[]) => {
      log.write(prefix + format(...args))
      print(...args)
    }
  }
}

/** The terminal that Ormelo was started from may close while the rider still rides. */
export function ignoreBrokenPipes(...streams: readonly NodeJS.WritableStream[]): void {
  for (const stream of streams) {
    stream.on('error', () => {})
  }
}
