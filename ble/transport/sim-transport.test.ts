import { expect, it } from 'vitest'
import { GattUuid } from '#core/devices/uuids.ts'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { charRef } from '../gatt/characteristics.ts'
import { RevolutionClock } from '../simulated/revolution-clock.ts'
import { SimClick } from '../simulated/sim-click.ts'
import { createSimTrainer } from '../simulated/sim-devices.ts'
import { SimHeartRateStrap } from '../simulated/sim-heart-rate-strap.ts'
import { SimTrainer } from '../simulated/sim-trainer.ts'
import { MixedTransport } from './mixed-transport.ts'
import { SimTransport } from './sim-transport.ts'
import { pedalingHooksOf, simulatorHooksOf } from './simulation-hooks.ts'

const textOf = (error: Error) => error.message

it('beside the real adapter a simulated trainer takes the place of real ones', async () => {
  const { scheduler, advance } = createFakeClock()
  const real = new SimTransport({
    devices: [new SimTrainer('real'), new SimHeartRateStrap('strap')],
    scheduler,
  })
  const mixed = new MixedTransport({ real, simulated: [createSimTrainer()], scheduler })
  const seen = new Set<string>()
  mixed.onDiscovered(({ id }) => seen.add(id))
  mixed.startScan()
  await advance(1500)
  expect([...seen]).toEqual(['strap', 'sim-trainer'])
  const connection = await mixed.connect('sim-trainer')
  const reasons: string[] = []
  connection.onDisconnected((reason) => reasons.push(reason))
  real.setState('poweredOff')
  expect([mixed.state, reasons]).toEqual(['poweredOff', ['adapterOff']])
  expect(simulatorHooksOf(mixed, scheduler)).toBeUndefined()
  expect(pedalingHooksOf(mixed)?.cadenceRpm).toBe(90)
})

it('a connect waits for a device that is away or asleep', async () => {
  const { scheduler, advance, pending } = createFakeClock()
  const click = new SimClick()
  const transport = new SimTransport({ devices: [click], scheduler })
  await transport.connect(click.id)
  await advance(60_000)
  const connecting = transport.connect(click.id, { timeoutMs: 5000 })
  await expect(transport.connect(click.id)).rejects.toThrow(`Already connecting: ${click.id}`)
  await advance(4000)
  click.press('a')
  const connection = await connecting
  await connection.disconnect()
  transport.setAvailable(click.id, false)
  const tooLate = transport.connect(click.id, { timeoutMs: 2000 }).catch(textOf)
  await advance(2000)
  expect([await tooLate, pending()]).toEqual(['Connect timed out after 2000 ms', 0])
})

it('the simulated trainer answers as a trainer does', async () => {
  const { scheduler, advance } = createFakeClock()
  const transport = new SimTransport({ devices: [new SimTrainer('t')], scheduler })
  const connection = await transport.connect('t')
  const said: string[] = []
  const { FitnessMachine, FitnessMachineControlPoint, FitnessMachineStatus } = GattUuid
  const controlPoint = charRef(FitnessMachine, FitnessMachineControlPoint)
  for (const ref of [controlPoint, charRef(FitnessMachine, FitnessMachineStatus)]) {
    await connection.subscribe(ref, (bytes) => said.push(Buffer.from(bytes).toString('hex')))
  }
  const cases = [
    ['05fa00', '800505'],
    ['00', '800001'],
    ['05fa00', '800501', '08fa00'],
    ['05d107', '800503'],
    ['04c9', '800403'],
    ['04c8', '800401', '07c8'],
    ['1301', '801301b80b800c', '1401'],
    ['1301', '801304'],
    ['0801', '800801', '0201'],
    ['11', '801102'],
  ] as const
  for (const [request, ...answers] of cases) {
    await connection.write(controlPoint, Buffer.from(request, 'hex'), true)
    expect(said.splice(0)).toEqual(answers)
  }
  await expect(connection.write(controlPoint, Uint8Array.of(0), false)).rejects.toThrow('without response')
  await advance(10_000)
  expect(said).toEqual([])
})

it('a simulated crank tells when its last revolution was', () => {
  const crank = new RevolutionClock({ ticksPerSecond: 1024, revolutionModulus: 65_536 })
  crank.advance(1, 1.5)
  expect(crank.data).toEqual({ cumulativeRevolutions: 1, lastEventTime: 683 })
  crank.advance(1, 1.5)
  expect(crank.data).toEqual({ cumulativeRevolutions: 3, lastEventTime: 2048 })
})
