import { observable } from '#core/base/observable-value.ts'
import type { WindowMode } from '#core/contract/bridge.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from './use-platform.tsx'

const alwaysFull = observable<WindowMode>('full')

export function useWindowMode(): WindowMode {
  return useObservableValue(usePlatform().window?.mode ?? alwaysFull)
}
