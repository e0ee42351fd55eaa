import { expect, it, vi } from 'vitest'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import type { ServiceProcess } from '../shell/service-process.ts'
import { createBluetoothHost } from './device-host.ts'

function hostWithServices(platform: NodeJS.Platform = 'linux', startAfter?: Promise<void>) {
  const clock = createFakeClock()
  const services: {
    exit(code?: number, signal?: NodeJS.Signals): void
    say(message: unknown): void
    posted: object[]
    killed: boolean
  }[] = []
  const emit = vi.fn()
  const onCrash = vi.fn()
  const spawn = (): ServiceProcess => {
    const exits: ((code: number | undefined, signal?: NodeJS.Signals) => void)[] = []
    let say: (message: unknown) => void = () => {}
    const service = {
      posted: [] as object[],
      killed: false,
      exit(code?: number, signal?: NodeJS.Signals) {
        for (const listener of exits) listener(code, signal)
      },
      say: (message: unknown) => say(message),
    }
    services.push(service)
    return {
      postMessage: (message) => service.posted.push(message),
      onMessage: (listener) => {
        say = listener
      },
      onExit: (listener) => exits.push(listener),
      kill: () => {
        service.killed = true
      },
    }
  }
  const host = createBluetoothHost({
    spawn,
    startAfter,
    emit,
    onCrash,
    scheduler: clock.scheduler,
    now: clock.now,
    platform,
  })
  return { clock, services, emit, onCrash, host }
}

it('starts a dying service again after longer and longer waits, and gives up in the end', async () => {
  const { clock, services, emit, onCrash, host } = hostWithServices()
  for (const delay of [500, 1000, 2000, 4000, 8000]) {
    services.at(-1)!.exit(1)
    const count = services.length
    await clock.advance(delay - 1)
    expect(services).toHaveLength(count)
    await clock.advance(1)
    expect(services).toHaveLength(count + 1)
  }
  const paired = { type: 'paired', devices: [{ id: 'trainer' }] }
  services.at(-1)!.say(paired)
  services.at(-1)!.exit()
  expect(emit).toHaveBeenLastCalledWith({ type: 'hostDown', permanent: true })
  expect(onCrash).toHaveBeenLastCalledWith('crash', {
    message: 'The Bluetooth process exited (code none)',
    restarting: false,
  })

  emit.mockClear()
  host.send({ type: 'startScan' })
  host.send({ type: 'hello' })
  expect(emit.mock.calls).toEqual([[paired], [{ type: 'hostDown', permanent: true }]])
})

it('counts from the beginning after a healthy run', async () => {
  const { clock, services } = hostWithServices()
  services[0]!.exit(1)
  await clock.advance(500)
  await clock.advance(10_000)
  services[1]!.exit(1)
  await clock.advance(500)
  expect(services).toHaveLength(3)
})

it('starts a service anew once the one before has ended, without a word to the page', async () => {
  const { clock, services, emit, host } = hostWithServices()
  const restarted = host.restart()
  expect([services[0]!.posted, services.length]).toEqual([[{ type: 'shutdown' }], 1])
  services[0]!.exit(0)
  await restarted
  await clock.advance(10_000)
  expect([services.length, emit.mock.calls]).toEqual([2, []])
})

it('keeps crash reports from the page', () => {
  const { services, emit, onCrash } = hostWithServices()
  const crash = { message: 'broken' }
  services[0]!.say({ type: 'bleCrash', name: 'unhandled-rejection', crash })
  services[0]!.say({ type: 'scanning', scanning: true })
  expect(onCrash).toHaveBeenCalledWith('unhandled-rejection', crash)
  expect(emit.mock.calls).toEqual([[{ type: 'scanning', scanning: true }]])
})

it('kills a service that does not end when told to', async () => {
  const { clock, services, host } = hostWithServices()
  const stopped = host.stop()
  expect(services[0]!.posted).toEqual([{ type: 'shutdown' }])
  await clock.advance(2000)
  await stopped
  expect(services[0]!.killed).toBe(true)
  services[0]!.exit()
  await clock.advance(20_000)
  expect(services).toHaveLength(1)
})

it('takes a service that macOS ends at its first look at Bluetooth for one without the right to it', async () => {
  const blocked = hostWithServices('darwin')
  blocked.services[0]!.exit(undefined, 'SIGABRT')
  await blocked.clock.advance(10_000)
  expect(blocked.emit).toHaveBeenLastCalledWith({ type: 'hostDown', permanent: true, isBlocked: true })
  expect([blocked.services.length, blocked.onCrash.mock.calls]).toEqual([1, []])

  const crashed = hostWithServices('darwin')
  crashed.services[0]!.say({ type: 'adapterState', state: 'poweredOn' })
  crashed.services[0]!.exit(undefined, 'SIGABRT')
  await crashed.clock.advance(500)
  expect(crashed.services).toHaveLength(2)
})

it('starts after the first screen, with what the page has sent until then', async () => {
  let show = () => {}
  const shown = new Promise<void>((resolve) => {
    show = resolve
  })
  const { services, host } = hostWithServices('linux', shown)
  host.send({ type: 'hello' })
  expect(services).toEqual([])
  show()
  await shown
  expect(services.map(({ posted }) => posted)).toEqual([[{ type: 'hello' }]])

  const closed = hostWithServices('linux', shown)
  await closed.host.stop()
  await shown
  expect(closed.services).toEqual([])
})
