import type { ComposedStep } from './composer-steps.ts'

const hardTimePct = 88
/** The most minutes of hard riding for their weighted percent, and how many are usual. */
const hardTimeRows = [
  { below: 95, most: 83, usual: 63 },
  { below: 100, most: 65, usual: 59 },
  { below: 105, most: 62, usual: 51 },
  { below: 110, most: 50, usual: 41 },
  { below: 120, most: 39, usual: 32 },
  { below: Number.POSITIVE_INFINITY, most: 31, usual: 27 },
]

type HardTime = { readonly seconds: number; readonly weighted: number }

export function hardTimeOf(steps: readonly ComposedStep[]): HardTime {
  let seconds = 0
  let fourthPowers = 0
  const add = (pct: number, time: number) => {
    if (pct < hardTimePct) return
    seconds += time
    fourthPowers += time * pct ** 4
  }
  for (const step of steps) {
    if (step.kind === 'steady') add(step.pct, step.seconds)
    else {
      for (let second = 0; second < step.seconds; second += 1) {
        add(step.fromPct + ((step.toPct - step.fromPct) * second) / step.seconds, 1)
      }
    }
  }
  return { seconds, weighted: seconds === 0 ? 0 : (fourthPowers / seconds) ** 0.25 }
}

export function hardTimeLimits({ weighted }: HardTime): { readonly most: number; readonly usual: number } {
  const { most, usual } = hardTimeRows.find((row) => weighted < row.below)!
  return { most: most * 60, usual: usual * 60 }
}
