import { expect, it } from 'vitest'
import { describeFailure } from '../../base/failure.ts'
import type { UsageEntry } from './activity-recorder.ts'
import { clampEventData } from './event-data.ts'
import { createFailureReporter } from './failure-reporter.ts'

const recorder = () => {
  const entries: UsageEntry[] = []
  return {
    entries,
    record: (entry: UsageEntry) => entries.push(entry),
    flush: () => Promise.reject(new Error('offline')),
  }
}

it('a failure is described by its message, its frames and its request', () => {
  const error = new Error('first line\nsecond line', { cause: { cause: { requestId: 'req_1' } } })
  error.stack = `Error: first line\nsecond line\n${'  at frame\n'.repeat(30)}`
  const described = describeFailure(error, 'fallback')
  expect(described).toMatchObject({
    message: 'first line\nsecond line',
    where: 'at frame',
    requestId: 'req_1',
  })
  expect(described.stack).toHaveLength(20)

  const nested = { cause: { cause: { cause: { cause: { cause: { requestId: 'too deep' } } } } } }
  expect(describeFailure(nested, ' fallback ')).toEqual({ message: 'fallback' })
  expect(describeFailure('x'.repeat(400), '').message).toHaveLength(300)
  expect(describeFailure(undefined, ' ')).toEqual({ message: 'Something failed with no message' })
})

it('failures are told once, at most twenty, and those before a recorder are kept for it', async () => {
  const reporter = createFailureReporter('main')
  await reporter.flush()
  for (let count = 0; count < 25; count += 1) reporter.report('crash', { message: `${count % 22}` })

  const first = recorder()
  const detachFirst = reporter.attach(first)
  expect(first.entries).toHaveLength(20)
  expect(first.entries[0]).toEqual({
    kind: 'failed',
    name: 'crash',
    data: { process: 'main', message: '0', early: true },
  })
  await reporter.flush()

  const second = recorder()
  reporter.attach(second)
  detachFirst()
  reporter.report('crash', { message: '0', process: 'bluetooth' })
  reporter.report('crash', { message: '0' })
  expect(second.entries).toEqual([
    { kind: 'failed', name: 'crash', data: { process: 'bluetooth', message: '0' } },
  ])
})

it('data that cannot be sent is replaced by what was wrong with it', () => {
  const loop: Record<string, unknown> = {}
  loop.self = loop
  expect([clampEventData({}), clampEventData(loop), clampEventData({ a: undefined, b: 1 })]).toEqual([
    null,
    { unreadable: true },
    { b: 1 },
  ])
  expect(clampEventData({ a: 'x'.repeat(8992) })).toEqual({ tooBig: true, characters: 9000 })
})
