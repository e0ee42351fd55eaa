import { sumOfValues } from '#core/base/statistics.ts'
import type { RideSample } from '#core/contract/records/ride-records.ts'

export interface CadenceBands {
  /** One count for each band, slowest first. */
  readonly secondsInBand: readonly number[]
  readonly totalSeconds: number
}

/** Where each band but the first begins; a bound belongs to the band above it. */
export const cadenceBandBounds = [70, 80, 85, 90, 95, 100, 110, 120] as const

const highestRpm = 200
const strayRpm = 50

/** Nothing when the ride has no cadence. */
export function cadenceBands(samples: readonly RideSample[]): CadenceBands | undefined {
  const secondsInBand = Array.from({ length: cadenceBandBounds.length + 1 }, () => 0)
  samples.forEach(({ cadenceRpm = 0 }, index) => {
    if (cadenceRpm <= 0 || cadenceRpm > highestRpm || isStray(samples, index, cadenceRpm)) return
    const band = cadenceBandBounds.filter((bound) => cadenceRpm >= bound).length
    secondsInBand[band] = (secondsInBand[band] ?? 0) + 1
  })
  const totalSeconds = sumOfValues(secondsInBand)
  return totalSeconds === 0 ? undefined : { secondsInBand, totalSeconds }
}

/** A lone reading far above the seconds around it is a sensor's mistake. */
function isStray(samples: readonly RideSample[], index: number, rpm: number): boolean {
  const neighbours = [samples[index - 1]?.cadenceRpm, samples[index + 1]?.cadenceRpm]
  return neighbours.every((neighbour) => neighbour !== undefined && rpm > neighbour + strayRpm)
}
