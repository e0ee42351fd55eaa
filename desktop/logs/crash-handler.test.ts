import { EventEmitter } from 'node:events'
import { expect, it, vi } from 'vitest'
import { type CrashHooks, installCrashHandler } from './crash-handler.ts'

function crashing(overrides: Pick<Partial<CrashHooks>, 'flush' | 'wait'> = {}) {
  const target = new EventEmitter()
  const hooks = {
    tell: vi.fn(),
    riding: vi.fn(() => false),
    flush: async () => {},
    ask: vi.fn(async () => 'restart' as const),
    restart: vi.fn(),
    quit: vi.fn(),
    ...overrides,
  }
  const handler = installCrashHandler(target as unknown as NodeJS.Process, hooks, 'It failed')
  return { target, hooks, handler }
}

it('asks to restart once, and waits for no report that hangs', async () => {
  const { target, hooks } = crashing({ flush: () => new Promise(() => {}), wait: async () => {} })
  target.emit('uncaughtException', new Error('broken'))
  target.emit('uncaughtException', new Error('broken again'))
  await expect.poll(() => hooks.restart).toHaveBeenCalledOnce()
  expect(hooks.ask).toHaveBeenCalledOnce()
  expect(hooks.tell).toHaveBeenCalledTimes(2)
})

it('never asks during a ride, but when it has ended', async () => {
  const { target, hooks, handler } = crashing()
  hooks.riding.mockReturnValue(true)
  target.emit('uncaughtException', new Error('broken'))
  handler.rideEnded()
  expect(hooks.ask).not.toHaveBeenCalled()

  hooks.riding.mockReturnValue(false)
  handler.rideEnded()
  await expect.poll(() => hooks.restart).toHaveBeenCalledOnce()
})

it('only tells of a rejection that nobody handled', () => {
  const { target, hooks } = crashing()
  target.emit('unhandledRejection', undefined)
  expect(hooks.tell).toHaveBeenCalledWith('unhandled-rejection', { message: 'It failed' })
  expect(hooks.ask).not.toHaveBeenCalled()
})
