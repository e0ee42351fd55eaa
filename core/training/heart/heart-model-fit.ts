import { compareText } from '../../base/compare-text.ts'
import { dayMs, type Instant } from '../../base/days.ts'
import type { EntityId } from '../../base/ids.ts'
import { medianOfValues, quantile, standardDeviation } from '../../base/statistics.ts'
import type { HeartModel } from '../../contract/records/estimate-records.ts'
import type { RideSample } from '../../contract/records/ride-records.ts'
import {
  type HeartEquations,
  heartEquationsAt,
  heartEvidenceOf,
  minKeptSeconds,
  type RideHeartFit,
  responseOf,
  solveThreeByThree,
} from './heart-response.ts'

/** A ride that had a fit of its own. */
export interface HeartModelRide {
  readonly rideId: EntityId
  readonly startedAt: Instant
  readonly ftpWatts: number
  readonly settledSeconds?: number | undefined
  readonly fit: Pick<RideHeartFit, 'tauSeconds'>
}

/** The rides that may shape a model, and the lag that all of them are read with. */
interface HeartModelPlan<Ride extends HeartModelRide = HeartModelRide> {
  readonly fittedAt: Instant
  readonly tauSeconds: number
  readonly rides: readonly Ride[]
}

export interface HeartModelPart {
  readonly ride: HeartModelRide
  readonly equations: HeartEquations
}

/** How old a ride may be that the model is fitted to. */
export const modelWindowDays = 42
const minRides = 5
const minSecondsInAll = 10_800
const halfLifeDays = 14
/** How far off, in standard deviations, a ride keeps its full weight. */
const robustLimit = 1.345
const bandShare = 0.8
const minBandBpm = 3

export function fitHeartModel(
  rides: readonly (HeartModelRide & { readonly samples: readonly RideSample[] })[],
  fittedAt: Instant,
  maxHrBpm?: number,
): HeartModel | undefined {
  const plan = planHeartModel(rides, fittedAt)
  if (!plan) return undefined
  const parts = plan.rides.map((ride) => heartModelPart(plan, ride, ride.samples))
  return joinHeartModel(plan, parts, maxHrBpm)
}

/*
 * The same in pieces, for a process that must not stand still: plan the model, read one ride's part after
 * another (only then are its samples needed), and join the parts.
 */

export function planHeartModel<Ride extends HeartModelRide>(
  rides: readonly Ride[],
  fittedAt: Instant,
): HeartModelPlan<Ride> | undefined {
  const recent = rides.filter((ride) => {
    const age = ageInDays(ride, fittedAt)
    return age > 0 && age <= modelWindowDays
  })
  if (recent.length < minRides) return undefined
  return { fittedAt, tauSeconds: medianOfValues(recent.map((ride) => ride.fit.tauSeconds)), rides: recent }
}

export function heartModelPart(
  plan: HeartModelPlan,
  ride: HeartModelRide,
  samples: readonly RideSample[],
): HeartModelPart {
  const evidence = heartEvidenceOf(samples, ride.ftpWatts, ride.settledSeconds)
  return { ride, equations: heartEquationsAt(evidence, plan.tauSeconds).equations }
}

export function joinHeartModel(
  { fittedAt, tauSeconds }: HeartModelPlan,
  allParts: readonly HeartModelPart[],
  maxHrBpm?: number,
): HeartModel | undefined {
  const parts = allParts.filter((part) => part.equations.n >= minKeptSeconds)
  const keptSeconds = parts.reduce((sum, part) => sum + part.equations.n, 0)
  if (parts.length < minRides || keptSeconds < minSecondsInAll) return undefined

  const byAge = parts.map(({ ride, equations }) => ({
    equations,
    weight: 0.5 ** (ageInDays(ride, fittedAt) / halfLifeDays),
  }))
  const firstFit = solveWeighted(byAge)
  if (!firstFit) return undefined
  const residuals = parts.map((part) => meanResidual(part.equations, firstFit))
  const sigmaBpm = standardDeviation(residuals)
  const weighted = byAge.map(({ equations, weight }, index) => ({
    equations,
    weight: weight * robustWeight(residuals[index]!, sigmaBpm),
  }))
  const finalFit = solveWeighted(weighted)
  if (!finalFit) return undefined

  const newestFirst = parts.map((part) => part.ride).sort((a, b) => compareText(b.startedAt, a.startedAt))
  return {
    method: 'hr_kernel.v1',
    ...responseOf(finalFit),
    tauSeconds,
    bandBpm: usualBand(weighted),
    sigmaBpm,
    ...(maxHrBpm === undefined ? {} : { maxHrBpm }),
    window: {
      from: newestFirst.at(-1)!.startedAt,
      to: newestFirst[0]!.startedAt,
      rideIds: newestFirst.map((ride) => ride.rideId),
      keptSeconds,
    },
    recentZ: [],
  }
}

interface WeightedEquations {
  readonly equations: HeartEquations
  readonly weight: number
}

function ageInDays(ride: HeartModelRide, fittedAt: Instant): number {
  return (Date.parse(fittedAt) - Date.parse(ride.startedAt)) / dayMs
}

function solveWeighted(parts: readonly WeightedEquations[]) {
  const sumOf = (key: 'xtx' | 'xty', count: number) =>
    Array.from({ length: count }, (_, entry) =>
      parts.reduce((sum, { equations, weight }) => sum + weight * equations[key][entry]!, 0),
    )
  return solveThreeByThree(sumOf('xtx', 9), sumOf('xty', 3))
}

function meanResidual({ xMean, yMean }: HeartEquations, fit: readonly number[]): number {
  return fit.reduce((rest, coefficient, index) => rest - coefficient * xMean[index]!, yMean)
}

function robustWeight(residual: number, sigma: number): number {
  return sigma > 0 ? Math.min(1, (robustLimit * sigma) / Math.max(Math.abs(residual), 1e-9)) : 1
}

/** How far off the model usually is for a ride that it has not seen. */
function usualBand(parts: readonly WeightedEquations[]): number {
  const errors = parts.flatMap((part) => {
    const fit = solveWeighted(parts.filter((other) => other !== part))
    return fit ? Math.abs(meanResidual(part.equations, fit)) : []
  })
  return errors.length === 0 ? minBandBpm : Math.max(minBandBpm, quantile(errors, bandShare))
}
