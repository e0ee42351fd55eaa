import { expect, it } from 'vitest'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { createIntegrationsList } from './integrations-list.ts'

const link = (provider: Integration['provider'], more: Partial<Integration> = {}): Integration => ({
  id: `int_${provider}`,
  provider,
  connectedAt: '2026-01-01T00:00:00.000Z',
  autoUpload: false,
  ...more,
})

/** A server whose answers the test gives, each to the question that was asked at that place. */
function slowServer() {
  const answers: ((list: readonly Integration[] | Error) => void)[] = []
  const read = () =>
    new Promise<readonly Integration[]>((resolve, reject) => {
      answers.push((list) => (list instanceof Error ? reject(list) : resolve(list)))
    })
  return { answers, list: createIntegrationsList(read) }
}

it('never brings back what was ended while the server was asked', async () => {
  const { answers, list } = slowServer()
  const first = list.load()
  answers[0]!([link('oura'), link('wahoo')])
  await first

  const poll = list.poll()
  list.remove('oura')
  answers[1]!([link('oura'), link('wahoo')])
  await expect.poll(() => answers.length).toBe(3)
  expect(list.state.get().list).toEqual([link('wahoo')])
  answers[2]!([link('wahoo', { athleteName: 'Robin' })])
  expect(await poll).toEqual([link('wahoo', { athleteName: 'Robin' })])
  expect(list.state.get().list).toEqual([link('wahoo', { athleteName: 'Robin' })])
})

it('the latest question counts, and a failure keeps the list until the next answer', async () => {
  const { answers, list } = slowServer()
  const [early, late] = [list.poll(), list.load()]
  answers[1]!([link('garmin')])
  answers[0]!([])
  await Promise.all([early, late])
  expect(list.state.get()).toEqual({ list: [link('garmin')] })

  const failing = list.load()
  answers[2]!(new Error('Can’t reach the server.'))
  await failing
  expect(list.state.get()).toEqual({ list: [link('garmin')], failure: 'Can’t reach the server.' })
  const again = list.load()
  answers[3]!([])
  await again
  expect(list.state.get()).toEqual({ list: [] })
})

it('tells of a dead line also when the rider came back to the window while it was first asked', async () => {
  const { answers, list } = slowServer()
  const questions = [list.load(), list.poll()]
  for (const answer of answers) answer(new Error('Can’t reach the server.'))
  await Promise.all(questions)
  expect(list.state.get()).toEqual({ failure: 'Can’t reach the server.' })
})
