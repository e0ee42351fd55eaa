import { createEmitter } from '#core/base/emitter.ts'
import type { Unsubscribe } from '#core/base/observable-value.ts'
import type { ButtonAction, ButtonPress, ControllerButton, PeripheralId } from '#core/devices/records.ts'
import { errorMessage } from '../error-message.ts'
import type { DeviceLog } from './device-log.ts'

/** Tells button presses, and never leaves a button held down that nobody can let go any more. */
export interface ControllerButtons {
  onButton(listener: (press: ButtonPress) => void): Unsubscribe
  handle(id: PeripheralId, button: ControllerButton, action: ButtonAction): void
  releaseAll(id: PeripheralId): void
}

export function createControllerButtons(now: () => number, log: DeviceLog): ControllerButtons {
  const presses = createEmitter<ButtonPress>((error) =>
    log('a button listener threw', { error: errorMessage(error) }),
  )
  const held = new Map<PeripheralId, Set<ControllerButton>>()
  const tell = (deviceId: PeripheralId, button: ControllerButton, action: ButtonAction) =>
    presses.emit({ deviceId, button, action, at: now() })
  return {
    onButton: (listener) => presses.on(listener),
    handle(id, button, action) {
      const buttons = held.get(id) ?? new Set()
      held.set(id, buttons)
      if (action === 'down') buttons.add(button)
      else if (!buttons.delete(button)) return
      tell(id, button, action)
    },
    releaseAll(id) {
      const buttons = held.get(id) ?? []
      held.delete(id)
      for (const button of buttons) tell(id, button, 'up')
    },
  }
}
