import { writeFileSync } from 'node:fs'

// Loaded into the main process before its own program: notes when its loop was held, and for how long.

const { BENCH_HOLDS: file = '' } = process.env
const shortestMs = 5

export interface Hold {
  /** Milliseconds since 1970. */
  readonly endedAt: number
  readonly ms: number
}

// the device service, a child of the main process, gets it too
if (process.argv[1]?.endsWith('main.js')) {
  const holds: Hold[] = []
  let last = performance.now()
  setInterval(() => {
    const now = performance.now()
    if (now - last > shortestMs) holds.push({ endedAt: performance.timeOrigin + now, ms: now - last })
    last = now
  }, 1).unref()
  process.once('exit', () => writeFileSync(file, JSON.stringify(holds)))
}
