import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { startSyncServer } from '#account/testing/sync-server.ts'
import { dayMs } from '#core/base/days.ts'
import { startKeychain } from '../e2e/keychain.ts'
import type { Figure } from './figure.ts'
import { riddenRide } from './ridden.ts'
import { pairTrainer, withApp } from './rider.ts'

const rides = 500
const email = 'rider@example.com'

/** The rides of another computer arrive while the trainer needs its command every second. */
export async function syncInRideFigures(): Promise<readonly Figure[]> {
  const keychain = await startKeychain()
  if (!keychain) {
    console.warn('No sync was measured: it needs a keychain, such as gnome-keyring on Linux.')
    return []
  }
  const server = await startSyncServer()
  try {
    const userId = server.connect(email).user.id
    const model = riddenRide({ seconds: 3600, startedAt: Date.now() })
    for (let day = 1; day <= rides; day += 1) {
      const startedAt = new Date(Date.now() - day * dayMs).toISOString()
      server.bringIn(userId, { ...model, id: `ride_${day}`, startedAt })
    }
    const env = { ...keychain.env, ORMELO_API_URL: server.baseUrl }
    return await withApp({ env }, async ({ page }) => {
      // the rides are on their way only once the trainer is ridden
      let ride = () => {}
      const isRidden = new Promise<void>((resolve) => {
        ride = resolve
      })
      server.before = ({ name }) => (name === 'sync.pull' ? isRidden : undefined)
      await page.evaluate((address) => window.ormelo.invoke('auth:sendSignInEmail', address), email)
      const { code } = server.mails.at(-1)!
      const loaded = page.waitForEvent('load')
      await page.evaluate((text) => void window.ormelo.invoke('auth:confirmSignIn', text), code)
      await loaded
      await wait(1_000)
      await pairTrainer(page)
      await page.evaluate(() => window.ormelo.sendDeviceCommand({ type: 'setRideActive', active: true }))
      ride()
      const startedAt = performance.now()
      const slowest = await slowestCommand(page, rides)
      return [
        {
          what: `Slowest command to the trainer while ${rides} rides are synced`,
          value: { ms: slowest },
          aim: { ms: 100 },
        },
        {
          what: 'That sync, during a ride',
          value: { ms: performance.now() - startedAt },
          aim: { ms: 10_000 },
        },
      ]
    })
  } finally {
    await server.close()
    await keychain.close()
  }
}

/** Until there are so many rides. */
function slowestCommand(page: Page, wanted: number): Promise<number> {
  return page.evaluate(async (count) => {
    const { invoke, sendDeviceCommand, onDeviceEvent } = window.ormelo
    const waiting = new Map<number, () => void>()
    onDeviceEvent((event) => {
      if (event.type === 'response') waiting.get(event.requestId)?.()
    })
    let lastId = 1000
    const command = async (watts: number) => {
      lastId += 1
      const requestId = lastId
      const answered = new Promise<void>((resolve) => waiting.set(requestId, resolve))
      const startedAt = performance.now()
      sendDeviceCommand({ type: 'request', requestId, request: { name: 'setErgTarget', watts } })
      await answered
      return performance.now() - startedAt
    }
    let slowest = 0
    for (let second = 0; ; second += 1) {
      slowest = Math.max(slowest, await command(150 + (second % 50)))
      if (second % 4 === 0 && (await invoke('rides:list', { limit: 1 })).total >= count) return slowest
      // more often than on a ride, so as not to miss the moments that matter
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
  }, wanted)
}
