import { beforeEach, describe, expect, it } from 'vitest'
import { createEmitter } from '#core/base/emitter.ts'
import type { MessageToPage, PageDeviceCommand } from '#core/devices/messages.ts'
import type { PairedDevice } from '#core/devices/records.ts'
import { createFakeClock, type FakeClock } from '#core/testing/fake-clock.ts'
import { createDevicesClient, type DevicesClient } from './devices-client.ts'

const strap: PairedDevice = {
  id: 'strap',
  name: 'Strap',
  kinds: ['heartRate'],
  capabilities: { drivers: ['hrs'] },
  info: {},
  roles: ['hrSource'],
  connection: 'connected',
}

let clock: FakeClock
let sent: PageDeviceCommand[]
let say: (message: MessageToPage) => void
let client: DevicesClient

beforeEach(() => {
  clock = createFakeClock()
  sent = []
  const events = createEmitter<MessageToPage>((error) => {
    throw error
  })
  say = events.emit
  client = createDevicesClient({
    bridge: { sendDeviceCommand: (command) => sent.push(command), onDeviceEvent: events.on },
    clock,
    random: () => 0.5,
  })
})

const requests = () => sent.flatMap((command) => (command.type === 'request' ? [command] : []))
const settled = (promise: Promise<unknown>) =>
  promise.then(
    (value) => ({ value }),
    (error: Error) => ({ error: error.message }),
  )

describe('requests to the device service', () => {
  it('answers each with its own response, whatever the order', async () => {
    expect(sent).toEqual([{ type: 'hello' }])
    const target = settled(client.control.setErgTarget(200, { easeIn: true }))
    const zero = settled(client.calibration.zeroOffset('meter'))
    const refused = settled(client.forget('nobody'))
    expect(requests()).toEqual([
      {
        type: 'request',
        requestId: 500_000_002,
        request: { name: 'setErgTarget', watts: 200, easeIn: true },
      },
      { type: 'request', requestId: 500_000_003, request: { name: 'zeroOffset', deviceId: 'meter' } },
      { type: 'request', requestId: 500_000_004, request: { name: 'forget', deviceId: 'nobody' } },
    ])

    say({ type: 'response', requestId: 500_000_004, ok: false, error: 'That device is not paired.' })
    say({ type: 'response', requestId: 500_000_003, ok: true, value: { offset: 12 } })
    say({ type: 'response', requestId: 500_000_002, ok: true })
    expect(await Promise.all([target, zero, refused])).toEqual([
      { value: undefined },
      { value: { offset: 12 } },
      { error: 'That device is not paired.' },
    ])
    expect(clock.pending()).toBe(0)
  })

  it('gives up after the time its kind may take, and drops the late answer', async () => {
    const outcomes: string[] = []
    const watch = (name: string, promise: Promise<unknown>) =>
      settled(promise).then((outcome) => outcomes.push(`${name} ${JSON.stringify(outcome)}`))
    watch('stop', client.control.stop())
    watch('pair', client.pair('strap'))
    const late = requests()[0]?.requestId ?? 0

    await clock.advance(10_000)
    say({ type: 'response', requestId: late, ok: true })
    const message = 'The Bluetooth service did not respond in time. Check Bluetooth and try again.'
    expect(outcomes).toEqual([`stop {"error":"${message}"}`])
    await clock.advance(35_000)
    expect(outcomes).toHaveLength(2)
  })
})

describe('a device service that goes down', () => {
  it('lets go of everything at once and gives the new service the page’s modes', async () => {
    const presses: string[] = []
    client.onButton((press) => presses.push(`${press.button} ${press.action}`))
    say({ type: 'paired', devices: [strap] })
    say({ type: 'adapterState', state: 'poweredOn' })
    say({ type: 'button', press: { deviceId: 'click', button: 'plus', action: 'down', at: 1 } })
    client.setDevicesOpen(true)
    client.setRideActive(true, { stallRelease: true })
    const waiting = settled(client.control.stop())

    say({ type: 'hostDown', permanent: false })
    const message = 'The Bluetooth service stopped unexpectedly and is restarting. Try again in a moment.'
    expect(await waiting).toEqual({ error: message })
    expect(await settled(client.control.stop())).toEqual({ error: message })
    expect(presses).toEqual(['plus down', 'plus up'])
    expect(client.adapterState.get()).toBe('unknown')
    expect(client.paired.get()).toMatchObject([
      { connection: 'disconnected', connectionNote: 'The Bluetooth service is restarting' },
    ])

    sent.length = 0
    say({ type: 'adapterState', state: 'poweredOn' })
    say({ type: 'scanning', scanning: false })
    expect(sent).toEqual([
      { type: 'setDevicesOpen', open: true },
      { type: 'setRideActive', active: true, stallRelease: true },
    ])
  })

  it('says so for good when it is not started again', async () => {
    say({ type: 'hostDown', permanent: true })
    expect(client.adapterState.get()).toBe('unavailable')
    expect(await settled(client.pair('strap'))).toEqual({
      error: 'Bluetooth stopped working and could not be restarted. Quit and reopen Ormelo.',
    })
  })
})
