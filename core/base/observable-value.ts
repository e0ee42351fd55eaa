export type Unsubscribe = () => void

/** The reading side of a cell: what screens and other services get. */
export interface ReadableValue<T> {
  get(): T
  /** The listener is not called at subscription, only at the next change. */
  subscribe(listener: (value: T) => void): Unsubscribe
}

export interface ObservableValue<T> extends ReadableValue<T> {
  /** Notifies only when the new value is not the same value, by identity. */
  set(value: T): void
}

export function observable<T>(initial: T): ObservableValue<T> {
  let current = initial
  const listeners = new Set<{ readonly call: (value: T) => void }>()
  return {
    get: () => current,
    set(value) {
      if (Object.is(value, current)) return
      current = value
      for (const listener of [...listeners]) listener.call(value)
    },
    subscribe(listener) {
      const entry = { call: listener }
      listeners.add(entry)
      return () => {
        listeners.delete(entry)
      }
    },
  }
}
