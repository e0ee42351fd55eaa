import { z } from 'zod'
import type { DeviceRequest, DeviceResponse, PageDeviceCommand } from '#core/devices/messages.ts'
import { controllerButtons, deviceRoles } from '#core/devices/records.ts'

const deviceId = z.string().min(1).max(256)

const deviceRequest = z.discriminatedUnion('name', [
  z.object({
    name: z.enum([
      'pair',
      'cancelPair',
      'forget',
      'reconnect',
      'startSpinDown',
      'cancelSpinDown',
      'zeroOffset',
    ]),
    deviceId,
  }),
  z.object({ name: z.literal('setRole'), deviceId, role: z.enum(deviceRoles), enabled: z.boolean() }),
  z.object({ name: z.literal('setErgTarget'), watts: z.number(), easeIn: z.boolean().optional() }),
  z.object({ name: z.literal('setStallRelease'), answer: z.boolean() }),
  z.object({ name: z.literal('setResistance'), level: z.number(), emulate: z.boolean().optional() }),
  z.object({ name: z.enum(['stopTrainer', 'readByteLog']) }),
  z.object({ name: z.literal('simulateDropout'), deviceId, offlineMs: z.number().min(0).max(600_000) }),
  z.object({
    name: z.literal('simulateButton'),
    deviceId,
    button: z.enum(controllerButtons),
    action: z.enum(['down', 'up']),
  }),
  z.object({ name: z.literal('setSimulatedCadence'), rpm: z.number().min(0).max(150) }),
]) satisfies z.ZodType<DeviceRequest>

const requestId = z.int().positive()

const deviceCommand = z.discriminatedUnion('type', [
  z.object({ type: z.enum(['hello', 'startScan', 'stopScan']) }),
  z.object({
    type: z.literal('setRideActive'),
    active: z.boolean(),
    stallRelease: z.boolean().optional(),
    experiencedRider: z.boolean().optional(),
  }),
  z.object({ type: z.literal('setDevicesOpen'), open: z.boolean() }),
  z.object({ type: z.literal('request'), requestId, request: deviceRequest }),
]) satisfies z.ZodType<PageDeviceCommand>

/** The checked copy of a command from the page, without fields that nobody asked for, or nothing. */
export function parseDeviceCommand(value: unknown): PageDeviceCommand | undefined {
  return deviceCommand.safeParse(value).data
}

const anyRequest = z.object({ type: z.literal('request'), requestId })

/** The answer to a request that can't be forwarded. What was no request gets no answer. */
export function refuseDeviceRequest(
  message: unknown,
  error = 'That request was not valid.',
): DeviceResponse | undefined {
  const request = anyRequest.safeParse(message).data
  return request && { type: 'response', requestId: request.requestId, ok: false, error }
}
