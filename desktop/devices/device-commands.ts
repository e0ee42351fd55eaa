import * as z from 'zod/mini'
import { readAs } from '#core/contract/records/fields.ts'
import { type DeviceResponse, PageDeviceCommand, requestId } from '#core/devices/messages.ts'

/** The checked copy of a command from the page, without fields that nobody asked for, or nothing. */
export function parseDeviceCommand(value: unknown): PageDeviceCommand | undefined {
  return readAs(PageDeviceCommand, value)
}

const anyRequest = z.object({ type: z.literal('request'), requestId })

/** The answer to a request that can't be forwarded. What was no request gets no answer. */
export function refuseDeviceRequest(
  message: unknown,
  error = 'That request was not valid.',
): DeviceResponse | undefined {
  const request = readAs(anyRequest, message)
  return request && { type: 'response', requestId: request.requestId, ok: false, error }
}
