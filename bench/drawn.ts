import type { Page } from 'playwright-core'

type Act = () => Promise<void>

export const open = (page: Page, address: string) =>
  page.evaluate((hash) => {
    location.hash = hash
  }, address)

export const press = (page: Page, name: string) =>
  page.evaluate((label) => document.querySelector<HTMLElement>(`[aria-label="${label}"]`)?.click(), name)

/** From the act until the page waits for nothing more and has rested for a moment; the rest is not counted. */
export async function timeUntilDrawn(page: Page, act: Act): Promise<number> {
  // a key that is pressed may overtake what the page is asked, so that it has to be watching by then
  const watch = await page.evaluateHandle(watchDrawing)
  await act()
  return watch.evaluate(({ drawn }) => drawn)
}

/** Runs in the page. */
function watchDrawing() {
  const drawn = new Promise<number>((resolve, reject) => {
    const startedAt = performance.now()
    let latest = startedAt
    const observer = new MutationObserver(() => {
      // what changed is on the screen after the next frame
      requestAnimationFrame(() => {
        latest = performance.now()
      })
    })
    observer.observe(document.body, { subtree: true, childList: true, attributes: true })
    const end = () => {
      clearInterval(look)
      observer.disconnect()
    }
    const look = setInterval(() => {
      if (performance.now() - startedAt > 60_000) {
        end()
        reject(new Error('The page did not come to rest.'))
      }
      if (latest === startedAt || performance.now() - latest < 1000) return
      if (document.querySelector('[aria-busy="true"]')) return
      end()
      resolve(latest - startedAt)
    }, 50)
  })
  return { drawn }
}
