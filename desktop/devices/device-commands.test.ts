import { expect, it } from 'vitest'
import { parseDeviceCommand, refuseDeviceRequest } from './device-commands.ts'

const request = (fields: object) => ({ type: 'request', requestId: 1, request: fields })

it('passes on what is valid, without fields that nobody asked for', () => {
  expect(parseDeviceCommand({ type: 'setRideActive', active: true, admin: true })).toEqual({
    type: 'setRideActive',
    active: true,
  })
  const erg = request({ name: 'setErgTarget', watts: 1_000_000, easeIn: true })
  expect(parseDeviceCommand(erg)).toEqual(erg)
})

it.each([
  undefined,
  { type: 'rendererGone' },
  { type: 'shutdown' },
  { type: 'setRideActive', active: 'yes' },
  request({ name: 'setErgTarget', watts: '200' }),
  request({ name: 'setErgTarget', watts: Number.NaN }),
  request({ name: 'pair', deviceId: '' }),
  request({ name: 'simulateDropout', deviceId: 'sim-trainer', offlineMs: 600_001 }),
  { ...request({ name: 'stopTrainer' }), requestId: 0 },
  { ...request({ name: 'stopTrainer' }), requestId: 1.5 },
])('refuses %j', (command) => {
  expect(parseDeviceCommand(command)).toBeUndefined()
})

it('answers a refused request by its number, and nothing else', () => {
  expect(refuseDeviceRequest({ type: 'request', requestId: 7, request: 'what' })).toEqual({
    type: 'response',
    requestId: 7,
    ok: false,
    error: 'That request was not valid.',
  })
  expect(refuseDeviceRequest({ type: 'request', requestId: 0 })).toBeUndefined()
  expect(refuseDeviceRequest({ type: 'hello', requestId: 7 })).toBeUndefined()
})
