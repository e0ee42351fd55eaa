import { expect, it } from 'vitest'
import { migrate } from '#account/database/migrate.ts'
import { openAccountDatabase } from '#account/database/open-database.ts'
import type { DeviceCommand, DeviceEvent, DeviceRequest } from '#core/devices/messages.ts'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { createDeviceBridge } from './device-bridge.ts'
import { createDeviceManager } from './manager/device-manager.ts'
import { isShutdownMessage, readPowerMessage } from './process-messages.ts'
import { createTransport } from './transport/create-transport.ts'

const stateEvents = [
  'adapterState',
  'scanning',
  'discovered',
  'paired',
  'trainer',
  'simulated',
  'simulatedPedaling',
  'frame',
  'spinDown',
]

it('commands are answered, and every state is told', async () => {
  const db = openAccountDatabase(':memory:')
  await migrate(db)
  const clock = createFakeClock()
  const log: string[] = []
  const manager = createDeviceManager({
    db,
    transport: createTransport('sim', clock.scheduler),
    clock,
    log: (message) => log.push(message),
  })
  const events: DeviceEvent[] = []
  const bridge = createDeviceBridge({
    manager,
    send: (event) => events.push(event),
    log: (message) => log.push(message),
  })
  await manager.start()
  events.splice(0)
  bridge.handle({ type: 'hello' })
  expect(events.splice(0).map(({ type }) => type)).toEqual(stateEvents)

  const ask = async (requestId: number, request: DeviceRequest) => {
    bridge.handle({ type: 'request', requestId, request })
    await clock.advance(5000)
    const told = events.splice(0)
    return told.findLast(({ type }) => type === 'response')
  }
  const deviceId = 'sim-trainer'
  expect(await ask(1, { name: 'pair', deviceId })).toEqual({ type: 'response', requestId: 1, ok: true })
  expect(await ask(2, { name: 'zeroOffset', deviceId: 'x' })).toEqual({
    type: 'response',
    requestId: 2,
    ok: false,
    error: 'That device is not paired.',
  })
  expect(await ask(3, { name: 'readByteLog' })).toMatchObject({
    ok: true,
    value: expect.arrayContaining([expect.objectContaining({ deviceId, direction: 'tx', hex: '07' })]),
  })
  await ask(4, { name: 'setSimulatedCadence', rpm: 200 })
  expect(manager.simulatedPedaling.get()).toEqual({ cadenceRpm: 150 })

  // what a newer page may send
  const newer = (message: object) => message as DeviceRequest & DeviceCommand
  const unknown = await ask(6, newer({ name: 'setFan' }))
  expect(unknown).toMatchObject({ ok: false, error: `The Bluetooth service can’t do "setFan".` })
  bridge.handle(newer({ type: 'setFan' }))
  expect(log).toContain('got a command that nobody knows')

  bridge.handle({ type: 'setRideActive', active: true, experiencedRider: true })
  await ask(5, { name: 'setErgTarget', watts: 220 })
  expect(manager.trainer.get()).toMatchObject({ mode: 'erg', targetPowerWatts: 220 })
  bridge.handle({ type: 'rendererGone' })
  await clock.advance(1000)
  expect(manager.trainer.get()).toMatchObject({ mode: 'idle', controlled: false })
  await clock.advance(60_000)
  expect(manager.paired.get()[0]?.connection).toBe('idle')

  bridge.dispose()
  events.splice(0)
  manager.startScan()
  await manager.dispose()
  expect(events).toEqual([])
  expect(log).not.toContain('could not release the trainer after the window closed')
  db.close()
})

it('messages of the process are told from commands', () => {
  expect([{ type: 'shutdown' }, { type: 'hello' }, null].map(isShutdownMessage)).toEqual([true, false, false])
  const messages = [{ type: 'power', power: 'sleep' }, { type: 'power', power: 'off' }, { type: 'hello' }]
  expect(messages.map(readPowerMessage)).toEqual(['sleep', undefined, undefined])
})
