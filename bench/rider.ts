import { rm } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { AccountDatabase } from '#account/database/open-database.ts'
import { accountFile, changeAccount } from '../e2e/change-account.ts'
import { type AppOptions, type RunningApp, startApp } from '../e2e/harness.ts'

/** What a rider keeps on this computer, for any number of starts. */
export interface Rider {
  readonly userData: string
  readonly databasePath: string
  /** While the application is closed. */
  change(work: (db: AccountDatabase) => Promise<void>): Promise<void>
  remove(): Promise<void>
}

/** Begins with the application, for as long as the visit takes. */
export async function createRider(visit: (page: Page) => Promise<unknown>): Promise<Rider> {
  const userData = await withApp({}, async (app) => {
    await visit(app.page)
    return app.userData
  })
  return {
    userData,
    databasePath: await accountFile(userData),
    change: (work) => changeAccount(userData, work),
    remove: () => rm(userData, { recursive: true, force: true, maxRetries: 5 }),
  }
}

/** Starts the application for as long as the work takes. */
export async function withApp<T>(options: AppOptions, work: (app: RunningApp) => Promise<T>): Promise<T> {
  const app = await startApp(options)
  try {
    return await work(app)
  } finally {
    await app.stop()
  }
}

export function libraryFills(page: Page): Promise<void> {
  return becomesTrue(page, async () => (await window.ormelo.invoke('workouts:library')).state === 'ready')
}

/** Asks again and again; the question runs in the page. */
async function becomesTrue(page: Page, ask: () => Promise<boolean>): Promise<void> {
  while (!(await page.evaluate(ask))) await wait(250)
}

/** Pairs the simulated trainer, whose rider pedals by themselves. */
export function pairTrainer(page: Page): Promise<void> {
  return page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const stop = window.ormelo.onDeviceEvent((event) => {
          if (event.type !== 'response' || event.requestId !== 1) return
          stop()
          resolve()
        })
        const request = { name: 'pair', deviceId: 'sim-trainer' } as const
        window.ormelo.sendDeviceCommand({ type: 'request', requestId: 1, request })
      }),
  )
}
