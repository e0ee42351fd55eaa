import type { Unsubscribe } from './observable-value.ts'

export interface Emitter<T> {
  on(listener: (value: T) => void): Unsubscribe
  emit(value: T): void
}

/** A listener that throws never keeps the value from the others: its error goes to `onError`. */
export function createEmitter<T>(onError: (error: unknown) => void): Emitter<T> {
  const listeners = new Set<{ readonly call: (value: T) => void }>()
  return {
    on(listener) {
      const entry = { call: listener }
      listeners.add(entry)
      return () => {
        listeners.delete(entry)
      }
    },
    emit(value) {
      for (const listener of [...listeners]) {
        try {
          listener.call(value)
        } catch (error) {
          try {
            onError(error)
          } catch {
            // nobody is left to tell
          }
        }
      }
    },
  }
}
