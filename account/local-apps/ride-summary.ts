import { instantOf } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import type { LocalAppRide } from '#core/contract/records/local-app-records.ts'
import { bestAverage } from '#core/training/rides/best-average.ts'

interface RiddenPower {
  readonly source: LocalAppRide['source']
  readonly startedAt: number
  readonly durationSeconds: number
  /** Second by second. */
  readonly powers: readonly (number | undefined)[]
  readonly rampTest?: boolean
}

export function summaryOf({
  source,
  startedAt,
  durationSeconds,
  powers,
  rampTest,
}: RiddenPower): LocalAppRide {
  const hasPower = powers.some((watts) => watts !== undefined && watts > 0)
  const best = (seconds: number) => (hasPower ? bestAverage(powers, seconds) : undefined)
  return present({
    source,
    startedAt: instantOf(startedAt),
    durationSeconds,
    hasPower,
    best20Watts: best(1200),
    best8Watts: best(480),
    bestMinuteWatts: best(60),
    rampTest: rampTest || undefined,
  })
}
