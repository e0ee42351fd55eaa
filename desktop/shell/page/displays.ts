import type { PagePort } from './page-port.ts'

export const displaysChannel = 'shell:displays'

/** Tells the main process when the window's display has changed. Runs in the page. */
export function reportDisplays(port: PagePort): void {
  const display: Screen & Partial<EventTarget> = screen
  display.addEventListener?.('change', () => port.post(displaysChannel, undefined))
}
