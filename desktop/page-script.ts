import { createPageBridge } from './page-bridge.ts'
import { reportFullScreen } from './shell/full-screen.ts'
import { keepDisplayAwake } from './shell/keep-awake.ts'
import { openPagePort, type PortBinding } from './shell/page-port.ts'

// runs in the page before the page's own scripts; the browser has set the binding already
declare const ormeloPort: PortBinding

const port = openPagePort(ormeloPort)
Object.defineProperty(window, 'ormelo', { value: createPageBridge(port) })

if (window === window.top) {
  keepDisplayAwake(port)
  reportFullScreen(port)
}
