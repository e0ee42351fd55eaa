import { createEmitter } from '../base/emitter.ts'
import type { Unsubscribe } from '../base/observable-value.ts'
import type { ButtonPress, PeripheralId } from './records.ts'

/** Tells button presses, and never leaves a button held down that nobody can let go any more. */
interface HeldButtons {
  on(listener: (press: ButtonPress) => void): Unsubscribe
  press(press: ButtonPress): void
  /** Lets go of what is held, on one device or on all. */
  releaseAll(deviceId?: PeripheralId): void
}

export function createHeldButtons(now: () => number, onError: (error: unknown) => void): HeldButtons {
  const presses = createEmitter<ButtonPress>(onError)
  const held = new Map<string, ButtonPress>()
  return {
    on: presses.on,
    press(press) {
      const key = `${press.deviceId} ${press.button}`
      if (press.action === 'down') held.set(key, press)
      else if (!held.delete(key)) return
      presses.emit(press)
    },
    releaseAll(deviceId) {
      for (const [key, press] of [...held]) {
        if (deviceId !== undefined && press.deviceId !== deviceId) continue
        held.delete(key)
        presses.emit({ ...press, action: 'up', at: now() })
      }
    },
  }
}
