import { serialQueue } from '#core/base/serial-queue.ts'
import type { PagePort } from './page-port.ts'
import { openedStrip } from './ride-strip.ts'

export const keepAwakeChannel = 'shell:keepAwake'

/** Keeps the display awake while the main process asks for it. Runs in the page, which alone can hold the lock. */
export function keepDisplayAwake(port: PagePort): void {
  let isWanted = false
  let held: { readonly by: Window; readonly lock: WakeLockSentinel } | undefined

  const update = async () => {
    // the browser takes the lock from a hidden window: the strip holds it while the rider has put the large one away
    const holder = isWanted ? [window, openedStrip()].find(isShown) : undefined
    if (held?.by === holder && !held?.lock.released) return
    const before = held
    held = holder && { by: holder, lock: await holder.navigator.wakeLock.request('screen') }
    // one whose window has closed is gone already
    before?.lock.release().catch(() => undefined)
  }
  // a lock that is still on its way could not be let go
  const inTurn = serialQueue()
  const updateOrWarn = () => {
    inTurn(update).catch((error: unknown) => console.warn('[shell] the display may go to sleep', error))
  }

  port.on(keepAwakeChannel, (wanted) => {
    isWanted = wanted === true
    updateOrWarn()
  })
  document.addEventListener('visibilitychange', updateOrWarn)
}

function isShown(one: Window | undefined): boolean {
  return one?.document.visibilityState === 'visible'
}
