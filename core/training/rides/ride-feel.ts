import { clamp } from '../../base/statistics.ts'

export const feelWords = ['easy', 'moderate', 'hard', 'very_hard', 'all_out'] as const
/** How hard a ride felt, from 1 to 5. */
export type FeelWord = (typeof feelWords)[number]

interface RiddenEffort {
  readonly test: boolean
  readonly ftpWatts: number
  readonly weightedPowerWatts: number
  readonly durationSeconds: number
}

/** Weighted power over FTP, and how hard an hour of it feels. */
const effortFeels = [
  { effort: 0.55, rpe: 1 },
  { effort: 0.65, rpe: 2 },
  { effort: 0.83, rpe: 3 },
  { effort: 0.96, rpe: 4 },
  { effort: 1.15, rpe: 5 },
] as const
const shortestSeconds = 600

export function expectedRpe(ride: RiddenEffort): number | undefined {
  const rpe = expectedRpeValue(ride)
  return rpe === undefined ? undefined : Math.round(rpe)
}

export function expectedRpeValue(ride: RiddenEffort): number | undefined {
  const { test, ftpWatts, weightedPowerWatts, durationSeconds } = ride
  if (test || !(ftpWatts > 0) || !(weightedPowerWatts > 0) || durationSeconds < shortestSeconds)
    return undefined
  const hourRpe = readTable('effort', 'rpe', weightedPowerWatts / ftpWatts)
  return clamp(hourRpe + rpeLengthTerm(durationSeconds), 1, 5)
}

/** The effort that an answer stands for. */
export function effortForRpe(rpe: number, seconds: number): number {
  return readTable('rpe', 'effort', clamp(rpe - rpeLengthTerm(seconds), 1, 5))
}

/** Longer rides feel harder than an hour at the same effort, shorter ones a little easier. */
function rpeLengthTerm(seconds: number): number {
  return clamp((seconds / 3600 - 1) * 0.4, -0.25, 0.75)
}

export function rpeFromFeel(feel: FeelWord): number {
  return feelWords.indexOf(feel) + 1
}

export function feelFromRpe(rpe: number): FeelWord {
  return feelWords[clamp(Math.round(rpe), 1, feelWords.length) - 1] ?? 'easy'
}

type Column = keyof (typeof effortFeels)[number]

/** Straight lines between the rows, the end values beyond them. */
function readTable(from: Column, to: Column, value: number): number {
  const next = effortFeels.findIndex((row) => row[from] >= value)
  if (next < 0) return effortFeels.at(-1)![to]
  const above = effortFeels[next]!
  const below = effortFeels[next - 1] ?? above
  if (below === above) return above[to]
  return below[to] + ((value - below[from]) / (above[from] - below[from])) * (above[to] - below[to])
}
