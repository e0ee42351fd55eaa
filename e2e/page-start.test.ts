import { afterAll, beforeAll, expect, it } from 'vitest'
import { type DevPage, openDevPage } from './dev-page.ts'

let dev: DevPage

beforeAll(async () => {
  dev = await openDevPage()
})

afterAll(() => dev?.close())

/** A main process that answers what the page asks at its start, and nothing else. */
async function startWith(answers: { readonly session?: unknown; readonly failure?: string }) {
  const { page } = dev
  await page.addInitScript(`window.ormelo = new Proxy({}, {
    get(_, name) {
      if (name === 'invoke') return invoke
      if (name === 'timeScale') return undefined
      return () => () => {}
    },
  })
  const { session, failure } = ${JSON.stringify(answers)}
  async function invoke(channel) {
    if (failure) throw new Error(failure)
    if (channel === 'app:info') return { platform: 'macos', server: 'https://example.com', hasServer: true, runtime: {} }
    return channel === 'auth:state' ? session : undefined
  }`)
  await dev.open('index.html')
  return page
}

it('shows why it could not start', async () => {
  const page = await startWith({ failure: 'The account is in use.' })
  await page.getByRole('heading', { name: 'Something went wrong on this screen' }).waitFor()
  expect(await page.getByRole('alert').textContent()).toBe('The account is in use. Your rides are safe.')
  expect(await page.getByRole('button', { name: 'Try again' }).count()).toBe(1)
})

it('leads a signed-out rider to the sign-in, with the last account filled in', async () => {
  const page = await startWith({ session: { state: 'signedOut', email: 'rider@example.com' } })
  await page.getByRole('heading', { name: 'Sign in' }).waitFor()
  expect(await page.getByLabel('Email').inputValue()).toBe('rider@example.com')
  expect(await page.title()).toBe('Ormelo')
})
