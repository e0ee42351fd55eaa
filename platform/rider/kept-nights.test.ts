import { expect, it } from 'vitest'
import { observable } from '#core/base/observable-value.ts'
import { createKeptNights, type KeptNightsOptions } from './kept-nights.ts'

function setUp() {
  const version = observable(0)
  const asked: string[] = []
  const waiting: (() => void)[] = []
  let failure: Error | undefined
  const kept = createKeptNights({
    session: observable({ state: 'device' }),
    nights: { version, corrections: async () => [] },
    rides: { version: observable(0), efforts: async () => [] },
    integrations: {
      wellness: async (tracker: string) => {
        asked.push(tracker)
        await new Promise<void>((resolve) => waiting.push(resolve))
        if (failure) throw failure
        return []
      },
      list: () => Promise.reject(new Error('Nobody may ask without an account.')),
    },
  } as unknown as KeptNightsOptions)
  const answer = async () => {
    while (waiting.length > 0) {
      for (const resolve of waiting.splice(0)) resolve()
      await new Promise((resolve) => setTimeout(resolve))
    }
  }
  return {
    kept,
    version,
    answer,
    readings: () => asked.length / 3,
    fail: (error: Error | undefined) => {
      failure = error
    },
  }
}

it('reads the nights once for all, and once more after a sync has moved them many times', async () => {
  const { kept, version, answer, readings } = setUp()
  void kept.refresh()
  void kept.refresh()
  for (let page = 1; page <= 10; page += 1) {
    version.set(page)
    void kept.refresh()
  }
  await answer()
  expect(readings()).toBe(2)
  await kept.refresh()
  expect(readings()).toBe(2)
})

it('keeps the nights when a later reading fails, and reads them again when asked to', async () => {
  const { kept, version, answer, fail } = setUp()
  void kept.refresh()
  await answer()
  const before = kept.stored.get()
  expect(before).toBeDefined()
  fail(new Error('The disk is busy.'))
  version.set(1)
  void kept.refresh()
  await answer()
  expect([kept.stored.get(), kept.failure.get()]).toEqual([before, 'The disk is busy.'])
  fail(undefined)
  void kept.refresh()
  await answer()
  expect(kept.failure.get()).toBeUndefined()
  await kept.askConnections()
  expect(kept.connections.get()).toEqual({ list: [] })
})
