import { useSyncExternalStore } from 'react'
import type { ReadableValue } from '#core/base/observable-value.ts'

export function useObservableValue<T>(cell: ReadableValue<T>): T {
  return useSyncExternalStore(cell.subscribe, cell.get)
}
