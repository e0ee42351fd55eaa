import { clamp } from '#core/base/statistics.ts'

const stubPct = 8

/** In percent of the full height. A week without load still shows a stub. */
export function loadBarHeight(load: number, scale: number): number {
  return scale === 0 ? 0 : clamp(Math.round((load / scale) * 100), stubPct, 100)
}
