import type { ReadableValue } from '#core/base/observable-value.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'

/** Whether each of the stores has been read. */
export function useAreLoaded(...stores: readonly { readonly loaded: ReadableValue<boolean> }[]): boolean {
  // biome-ignore lint/correctness/useHookAtTopLevel: a caller names the same stores each time
  return stores.map(({ loaded }) => useObservableValue(loaded)).every(Boolean)
}
