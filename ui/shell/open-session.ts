import type { PageBridge } from '#core/contract/bridge.ts'
import type { SessionState } from '#core/contract/records/session-state.ts'

/**
 * The session once it is known. Services built from a loading one would stay signed out when a device account
 * opens, because that reloads no page.
 */
export async function openSession(bridge: Pick<PageBridge, 'invoke' | 'onAuth'>): Promise<SessionState> {
  return new Promise((resolve, reject) => {
    const settle = (session: SessionState) => {
      if (session.state === 'loading') return
      stop()
      resolve(session)
    }
    const stop = bridge.onAuth(settle)
    bridge.invoke('auth:state').then(settle, (error) => {
      stop()
      reject(error)
    })
  })
}
