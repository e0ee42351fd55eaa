import { createPageBridge } from './page-bridge.ts'
import { openPagePort, type PortBinding } from './shell/page-port.ts'

// runs in the page before the page's own scripts; the browser has set the binding already
declare const ormeloPort: PortBinding

Object.defineProperty(window, 'ormelo', { value: createPageBridge(openPagePort(ormeloPort)) })
