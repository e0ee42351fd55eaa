import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** Waits for the library, which a first start takes a moment to fill: until then its plans come in any order. */
export async function wholeLibrary(page: Page): Promise<void> {
  const libraryState = () => page.evaluate(async () => (await window.ormelo.invoke('plans:library')).state)
  await expect.poll(libraryState).toBe('ready')
}
