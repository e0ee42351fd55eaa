import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { startApp } from '../e2e/harness.ts'

/** A rider's data on this computer, for any number of starts. */
export interface Rider {
  readonly userData: string
  readonly databasePath: string
}

/** Starts the application once, until the account is there and its library full. */
export async function createRider(): Promise<Rider> {
  const { page, userData, stop } = await startApp()
  await page.waitForFunction(async () => {
    const { state } = await window.ormelo.invoke('workouts:library')
    return state === 'ready'
  })
  await stop()
  const files = await readdir(userData, { recursive: true })
  const database = files.find((name) => name.endsWith('.db'))
  if (!database) throw new Error('The application kept no account.')
  return { userData, databasePath: join(userData, database) }
}
