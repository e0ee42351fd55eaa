import type { Page } from 'playwright-core'

/** How much of the running ride is safe already; 0 once it is saved. */
export function recordedSeconds(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const checkpoint = await window.ormelo.invoke('rides:loadCheckpoint')
    return checkpoint?.samples.length ?? 0
  })
}
