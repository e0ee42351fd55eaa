import type { Scheduler } from '#core/base/scheduler.ts'
import { normalizeUuid } from '#core/devices/uuids.ts'
import { errorMessage } from '../error-message.ts'
import type { CharacteristicRef, GattConnection } from '../transport/transport.ts'

export function withTimeout<T>(
  scheduler: Scheduler,
  promise: Promise<T>,
  ms: number,
  message: string,
): Promise<T> {
  return new Promise((resolve, reject) => {
    const cancel = scheduler.after(ms, () => reject(new Error(message)))
    promise.then(
      (value) => {
        cancel()
        resolve(value)
      },
      (error: unknown) => {
        cancel()
        reject(error instanceof Error ? error : new Error(errorMessage(error)))
      },
    )
  })
}

/** For values that a device may lack or keep to itself: a failure only warns. */
export async function readOptional(
  connection: GattConnection,
  scheduler: Scheduler,
  ref: CharacteristicRef,
  ms: number,
  warn: (message: string) => void,
): Promise<Uint8Array | undefined> {
  const uuid = normalizeUuid(ref.characteristic)
  try {
    return await withTimeout(scheduler, connection.read(ref), ms, `Reading ${uuid} timed out`)
  } catch (error) {
    warn(`Optional read of ${uuid} failed: ${errorMessage(error)}`)
    return undefined
  }
}
