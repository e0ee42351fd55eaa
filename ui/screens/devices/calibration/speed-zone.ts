import type { SpeedRange } from '#core/devices/records.ts'

export type SpeedZone = 'unknown' | 'tooSlow' | 'inRange' | 'tooFast'

export function speedZone(speedKph: number | undefined, target: SpeedRange | undefined): SpeedZone {
  if (speedKph === undefined || !target) return 'unknown'
  if (speedKph < target.min) return 'tooSlow'
  return speedKph > target.max ? 'tooFast' : 'inRange'
}
