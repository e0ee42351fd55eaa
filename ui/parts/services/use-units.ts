import type { AthleteSettings } from '#core/contract/records/athlete-records.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from './use-platform.tsx'

export type Units = Required<Pick<AthleteSettings, 'weightUnit' | 'clock'>>

/** How the rider reads weights and times of day. */
export function useUnits(): Units {
  const { weightUnit = 'kg', clock = '24h' } = useObservableValue(usePlatform().athlete.settings)
  return { weightUnit, clock }
}
