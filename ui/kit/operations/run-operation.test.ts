import { expect, it } from 'vitest'
import type { UsageEntry } from '#core/contract/usage/activity-recorder.ts'
import { noOperations, type OperationSpec, runOperation } from './run-operation.ts'

function screen() {
  let state = noOperations
  const recorded: UsageEntry[] = []
  const logged: string[] = []
  const run = <T>(spec: Partial<OperationSpec>, work: () => Promise<T>) =>
    runOperation({ key: 'save', operation: 'saveGearing', failure: 'Couldn’t save', ...spec }, work, {
      change: (next) => {
        state = next(state)
      },
      activity: { record: (entry) => recorded.push(entry), setView() {} },
      log: (message) => logged.push(message),
    })
  return { run, recorded, logged, state: () => state }
}
const fail = (error: unknown) => () => Promise.reject(error)

it('tells the cause of a failure, or a general one when it has none', async () => {
  const { run } = screen()
  const general = 'Couldn’t save: Something unexpected went wrong. Try again.'
  const cases: [unknown, string][] = [
    [new Error('The disk is full.'), 'Couldn’t save: The disk is full.'],
    [new Error('  '), general],
    ['thrown text', general],
  ]
  for (const [error, message] of cases) expect(await run({}, fail(error))).toEqual({ ok: false, message })
  expect(await run({}, async () => 5)).toEqual({ ok: true, value: 5 })
})

it('counts what is pending, and keeps one error for all keys of a slot', async () => {
  const { run, state } = screen()
  const errorSlot = 'device:1'
  let finish = () => {}
  const first = run({ key: 'forget', errorSlot }, () => new Promise<void>((resolve) => (finish = resolve)))
  await run({ key: 'forget', errorSlot }, fail(new Error('Gone.')))
  expect(state()).toEqual({ pending: { forget: 1 }, errors: { [errorSlot]: 'Couldn’t save: Gone.' } })
  const second = run({ key: 'reconnect', errorSlot }, async () => {})
  expect(state().errors).toEqual({})
  finish()
  await Promise.all([first, second])
  expect(state().pending).toEqual({ forget: 0, reconnect: 0 })
})

it('records failures, and shows none that a newer request has replaced', async () => {
  const { run, recorded, logged, state } = screen()
  const request = new Error('No.', { cause: Object.assign(new Error(), { requestId: 'req_1' }) })
  await run({ stale: () => true, deviceId: 'd', context: { gear: 3 } }, fail(request))
  expect(state().errors).toEqual({})
  expect(logged).toEqual(['[ormelo:ui] saveGearing failed (superseded)'])
  expect(recorded).toEqual([
    {
      kind: 'failed',
      name: 'saveGearing',
      data: { failure: 'Couldn’t save', shown: false, requestId: 'req_1', deviceId: 'd', gear: 3 },
    },
  ])
})
