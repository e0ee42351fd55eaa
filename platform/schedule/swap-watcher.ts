import { addDays, localDateOf } from '#core/base/days.ts'
import { plannedRidesFrom } from '#core/schedule/planned-ride.ts'
import type { PlannedWish } from '#core/schedule/planned-wish.ts'
import { hasHeartSteps } from '#core/training/heart/heart-step-setup.ts'
import type { AccountAccess } from '../account-access.ts'
import type { OccasionDraft, OccasionOffersOptions } from './occasion-offers.ts'
import { createPlanWatcher, type PlanWatcher, type PlanWatcherOptions } from './plan-watcher.ts'
import { plannedChanges } from './planned-changes.ts'

interface SwapWatcherOptions
  extends Omit<OccasionOffersOptions, 'source'>,
    Pick<PlanWatcherOptions, 'onExternalChange' | 'inTurn'> {
  readonly schedule: Pick<AccountAccess['schedule'], 'active'>
  readonly calendar: AccountAccess['calendar']
  readonly workouts: Pick<AccountAccess['workouts'], 'get' | 'list'>
  readonly rides: Pick<AccountAccess['rides'], 'list' | 'version'>
}

/** So many rides in a row without a heart rate tell that the strap is not worn. */
const ridesWithoutStrap = 3

/** Offers a workout set by power for one set by heart rate, while the rider wears no strap. */
export function createSwapWatcher(options: SwapWatcherOptions): PlanWatcher {
  const { now, schedule, calendar, workouts, rides } = options

  async function wearsNoStrap(): Promise<boolean> {
    const { items } = await rides.list({ limit: ridesWithoutStrap })
    return (
      items.length === ridesWithoutStrap &&
      items.every(({ metrics }) => metrics.avgHeartRateBpm === undefined)
    )
  }

  async function* drafts(): AsyncGenerator<OccasionDraft> {
    if (!schedule.active.get() || !(await wearsNoStrap())) return
    const today = localDateOf(now())
    const tomorrow = addDays(today, 1)
    const weeks = await calendar.weeks({ from: today, to: tomorrow })
    const days = weeks.flatMap((each) => each.days).filter(({ date }) => date <= tomorrow)
    for (const { row } of plannedRidesFrom(days, today)) {
      const workout = row.workoutId ? await workouts.get(row.workoutId) : undefined
      if (!workout || workout.test || !hasHeartSteps(workout.steps)) continue
      const { dominantZone: zone, durationSeconds: seconds } = workout
      const wish: PlannedWish = {
        row,
        rule: 'swap.strap',
        needs: ['swapped'],
        reason: { noStrapRides: ridesWithoutStrap },
        want: { kind: 'ride', zone, seconds },
      }
      const changes = (await plannedChanges([wish], workouts.list)).map(({ change }) => change)
      if (changes.length > 0) yield { key: row.id, day: row.date, rule: wish.rule, rows: [row], changes }
    }
  }
  return createPlanWatcher({ ...options, source: 'swap', drafts, follows: [rides.version, schedule.active] })
}
