import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { chromium, type Page } from 'playwright-core'
import { mainProgram } from '../e2e/harness.ts'
import type { Figure } from './figure.ts'
import type { Rider } from './rider.ts'
import { median } from './timing.ts'

const emptyPage = join(import.meta.dirname, 'empty-page.js')
const runs = 7
/** Long after the first screen: whoever looks at the page slows it down. */
const settled = { leastMs: 2_500, firstMs: 10_000, timesAStart: 2 }

interface Start {
  readonly ms: number
  /** What the page had loaded by then. */
  readonly bytes: number
}

export async function startFigures({ userData }: Rider): Promise<readonly Figure[]> {
  const empty = await mkdtemp(join(tmpdir(), 'ormelo-empty-'))
  const [starts, floors]: [Start[], Start[]] = [[], []]
  let waitMs = settled.firstMs
  try {
    for (let run = 0; run <= runs; run += 1) {
      floors.push(await startOf(emptyPage, empty, empty, waitMs))
      starts.push(await startOf(mainProgram, userData, join(userData, 'browser'), waitMs))
      waitMs = Math.max(settled.leastMs, settled.timesAStart * starts[0]!.ms)
    }
  } finally {
    await rm(empty, { recursive: true, force: true, maxRetries: 5 })
  }
  // the first start finds nothing warm
  const ms = (all: readonly Start[]) => ({ ms: median(all.slice(1).map((start) => start.ms)) })
  return [
    {
      what: 'Start with 2,000 rides, to the first screen; to an empty page',
      value: ms(starts),
      floor: ms(floors),
      aim: { times: 1.75 },
    },
    {
      what: 'Loaded by the page before its first screen',
      value: { bytes: starts.at(-1)!.bytes },
      aim: { bytes: 2e6 },
    },
  ]
}

async function startOf(program: string, userData: string, profile: string, waitMs: number): Promise<Start> {
  const portFile = join(profile, 'DevToolsActivePort')
  await rm(portFile, { force: true })
  const startedAt = performance.timeOrigin + performance.now()
  const main = spawn(process.execPath, [program], {
    env: { ...process.env, ORMELO_USER_DATA_DIR: userData, ORMELO_HEADLESS: '1', ORMELO_DEBUGGING_PORT: '0' },
    stdio: 'ignore',
  })
  try {
    await wait(waitMs)
    const [port] = (await readFile(portFile, 'utf8')).split('\n')
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
    const drawn = await firstScreen(browser.contexts()[0]!.pages()[0]!)
    await browser.close()
    return { ms: drawn.at - startedAt, bytes: drawn.bytes }
  } finally {
    main.kill('SIGTERM')
    await once(main, 'exit')
  }
}

/**
 * The first screen is there when the largest thing on it is drawn; an empty page has its ground alone. What Today adds
 * a moment later, another thing each day, has now and then the longest words of all.
 */
function firstScreen(page: Page): Promise<{ readonly at: number; readonly bytes: number }> {
  return page.evaluate(async () => {
    const paints = await new Promise<PerformanceEntryList>((resolve) => {
      const observer = new PerformanceObserver((list) => resolve(list.getEntries()))
      for (const type of ['paint', 'largest-contentful-paint']) observer.observe({ type, buffered: true })
    })
    const added = '[data-track-area="suggested-rides"] li, [data-track-area="today-card"]'
    const ofScreen = paints.filter(
      (paint) => !(paint instanceof LargestContentfulPaint && paint.element?.closest(added)),
    )
    const drawnAt = Math.max(...ofScreen.map(({ startTime }) => startTime))
    const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const loaded = files.filter(({ responseEnd }) => responseEnd <= drawnAt)
    return {
      at: performance.timeOrigin + drawnAt,
      bytes: loaded.reduce((sum, { decodedBodySize }) => sum + decodedBodySize, 0),
    }
  })
}
