import { addDays } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { orLog } from '#core/base/or-log.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { fitPlannedToDay } from '#core/schedule/planned-day-fit.ts'
import type { AccountAccess } from '../account-access.ts'
import type { WeekStore } from '../rider/week-store.ts'

type Services = Pick<AccountAccess, 'schedule' | 'calendar' | 'workouts'> & { readonly week: WeekStore }

interface ShortenedRides {
  readonly shortened: number
  /** Rides that stay longer than their day, because nothing shorter is like them. */
  readonly kept: number
}

type Swap = { readonly kind: 'swap'; readonly workoutId: EntityId } | { readonly kind: 'test' | 'none' }

/** Gives the rides of a plan that are longer than the rider's day a shorter workout of the same kind. */
export async function shortenPlanRides(services: Services, plan: PlanSchedule): Promise<ShortenedRides> {
  const { schedule, week } = services
  const swaps = new Map<string, Promise<Swap>>()
  let shortened = 0
  let kept = 0
  for (const { id, workoutId, ...row } of await plannedRides(services, plan)) {
    const day = fitPlannedToDay(row, week.week.get())
    if (!workoutId || !day || day.fit.fits || day.slotMinutes === undefined) continue
    const seconds = day.slotMinutes * 60
    const key = `${workoutId} ${seconds}`
    const search = swaps.get(key) ?? findSwap(services, workoutId, seconds)
    swaps.set(key, search)
    const swap = await search
    if (swap.kind === 'test') continue
    const isSwapped =
      swap.kind === 'swap' &&
      (await schedule.replaceWorkout({ id, workoutId: swap.workoutId }).then(
        () => true,
        (error) => {
          console.error('[plans] could not swap a ride for a shorter one', { id }, error)
          return false
        },
      ))
    if (isSwapped) shortened += 1
    else kept += 1
  }
  return { shortened, kept }
}

async function plannedRides({ calendar }: Services, plan: PlanSchedule) {
  const { startDate, endDate, weekCount } = plan
  const to = endDate ?? addDays(startDate, Math.max(1, weekCount) * 7)
  const weeks =
    (await orLog(
      calendar.weeks({ from: startDate, to }),
      '[plans] could not read the rides of the started plan',
    )) ?? []
  return weeks
    .flatMap(({ days }) => days.flatMap(({ planned }) => planned))
    .filter(({ scheduleId, status }) => scheduleId === plan.id && status === 'planned')
}

async function findSwap({ workouts }: Services, workoutId: EntityId, seconds: number): Promise<Swap> {
  try {
    const workout = await workouts.get(workoutId)
    if (workout?.test) return { kind: 'test' }
    const similar = await workouts.similar({ workoutId, length: 'shorter', effort: 'same' })
    const swap = similar.items.find(({ durationSeconds }) => durationSeconds <= seconds)
    return swap ? { kind: 'swap', workoutId: swap.id } : { kind: 'none' }
  } catch (error) {
    console.error('[plans] could not look for a shorter ride', { workoutId }, error)
    return { kind: 'none' }
  }
}
