import type { PagePort } from './page-port.ts'

export const fullScreenChannel = 'shell:fullScreen'

/** Tells the main process when the window enters or leaves full screen. Runs in the page. */
export function reportFullScreen(port: PagePort): void {
  const fullScreen = matchMedia('(display-mode: fullscreen)')
  const report = () => port.post(fullScreenChannel, fullScreen.matches)
  fullScreen.addEventListener('change', report)
  if (fullScreen.matches) report()
}
