import { useRef, useState } from 'react'
import type { Day } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { Plan } from '#core/contract/records/plan-records.ts'
import type { AffectedSchedule, PlanStart, PreviewedWorkout } from '#core/contract/records/schedule-views.ts'
import { planDaysAround } from '#core/schedule/calendar/lay-plan-out.ts'
import { withoutPauses } from '#core/schedule/missed/pause.ts'
import { initialPlanDays, nextMonday, pickPlanDays } from '#core/schedule/plan-start.ts'
import { findRidesThatDoNotFit } from '#core/schedule/rides-that-do-not-fit.ts'
import { scheduleLayout } from '#core/schedule/schedule-layout.ts'
import { planDayNumbers, planDaysPerWeek } from '#core/training/goals/plan-slots.ts'
import { startDateError } from '#core/words/plans.ts'
import { type KeptRides, shortenPlanRides } from '#platform/schedule/shorten-plan-rides.ts'
import { useAnswer } from '../../../kit/hooks/use-answer.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useLatestRequest } from '../../../kit/hooks/use-latest-request.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useStateWithLatest } from '../../../kit/hooks/use-state-with-latest.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { RidesFit } from './FitChoice.tsx'

export const planStartFailures = {
  preview: 'Couldn’t preview the plan',
  affected: 'Couldn’t check what is already on your calendar',
  start: 'Couldn’t put the plan on your calendar',
} as const

export interface PlanStartOptions {
  readonly plan: Plan
  /** The start day to begin with, next Monday unless given. */
  readonly firstStart?: Day | undefined
  /** The day of the event that the plan is to lead to. */
  readonly event?: Day | undefined
  /** Runs first; the plan is not started when it fails. */
  readonly beforeStart?: (() => Promise<void>) | undefined
  readonly onStarted: (schedule: PlanSchedule) => void
  readonly onBusy?: ((busy: boolean) => void) | undefined
}

interface Wish {
  readonly startDate: Day
  readonly weekdays: readonly number[]
}

/** The start day and weekdays that the rider picks for a plan, with what they lead to. */
export function usePlanStart(options: PlanStartOptions) {
  const { plan, firstStart, event, beforeStart, onStarted, onBusy } = options
  const services = usePlatform()
  const { schedule, week } = services
  const slots = useObservableValue(week.week)
  const today = useToday()
  const { run, isPending, errorOf, dismiss } = useOperations()
  const required = planDaysPerWeek(plan.weeks)
  const planDays = planDayNumbers(plan.weeks)
  const [wish, setWish, latestWish] = useStateWithLatest<Wish>({
    startDate: firstStart ?? nextMonday(today),
    weekdays: initialPlanDays(slots, planDays, required),
  })
  const [rows, setRows] = useState<readonly PreviewedWorkout[]>()
  const [affected, setAffected] = useState<readonly AffectedSchedule[]>([])
  const [fit, setFit] = useState<RidesFit>('written')
  const [kept, setKept] = useState<{ readonly schedule: PlanSchedule; readonly rides: KeptRides }>()
  const breaks = useAnswer(() => schedule.listBreaks(), { failure: 'could not read the days off' })
  const startOf = (picked: Wish): PlanStart => present({ planId: plan.id, event, ...picked })
  const beginRequest = useLatestRequest()
  const pickedByHand = useRef(false)

  const refresh = () => {
    const { startDate, weekdays } = latestWish()
    const stale = beginRequest()
    const isDayGood = startDateError(startDate, today) === undefined

    const preview = async () => {
      const result = await run(
        { key: 'preview', operation: 'previewPlan', failure: planStartFailures.preview, stale },
        () => schedule.preview(startOf(latestWish())),
      )
      if (result.ok && !stale()) setRows(result.value)
    }
    const checkWhatEnds = async () => {
      const result = await run(
        { key: 'affected', operation: 'checkWhatStartingEnds', failure: planStartFailures.affected, stale },
        () => schedule.affected(startDate),
      )
      if (!stale()) setAffected(result.ok ? result.value : [])
    }

    if (isDayGood && weekdays.length === required) {
      void preview()
    } else {
      dismiss('preview')
      setRows(undefined)
    }
    if (isDayGood) {
      void checkWhatEnds()
    } else {
      dismiss('affected')
      setAffected([])
    }
  }

  const change = (next: Partial<Wish>) => {
    setWish((latest) => ({ ...latest, ...next }))
    refresh()
  }

  useMountEffect(() => {
    refresh()
    if (week.loaded.get()) return
    const unsubscribe = week.loaded.subscribe(() => {
      unsubscribe()
      const weekdays = pickedByHand.current ? undefined : pickPlanDays(week.week.get(), required)
      if (weekdays) change({ weekdays })
    })
    return unsubscribe
  })

  const dayError = startDateError(wish.startDate, today)
  const isComplete = wish.weekdays.length === required
  const canStart = dayError === undefined && isComplete
  const tooLong = isComplete && rows ? findRidesThatDoNotFit(rows, slots) : []
  const isStarting = isPending('start')
  const daysOff = withoutPauses(breaks ?? [], today)
  const laidOut = planDaysAround({ ...wish, weekCount: plan.weeks.length }, daysOff, wish.startDate)

  const start = async () => {
    if (!canStart || isStarting) return
    onBusy?.(true)
    const result = await run(
      { key: 'start', operation: 'startPlan', failure: planStartFailures.start },
      async () => {
        await beforeStart?.()
        const started = await schedule.start(startOf(wish))
        const isShortened = fit === 'shorter' && tooLong.length > 0
        return { schedule: started, rides: isShortened ? await shortenPlanRides(services, [started]) : 0 }
      },
    )
    if (result.ok && result.value.rides !== 0) {
      // busy until the rider has read it: the plan has started, and there is nothing left to cancel
      setKept(result.value)
      return
    }
    onBusy?.(false)
    if (result.ok) onStarted(result.value.schedule)
  }

  return {
    ...wish,
    today,
    slots,
    required,
    planDays,
    dayError,
    isComplete,
    canStart,
    isStarting,
    isPreviewing: isPending('preview'),
    /** Where its weeks lie, around the days off. */
    layout: dayError === undefined ? scheduleLayout(laidOut) : undefined,
    rows,
    affected,
    tooLong,
    fit,
    /** Rides that stayed as written, once the plan has started. */
    kept,
    errorOf,
    setFit,
    refresh,
    start,
    setStartDate: (startDate: Day) => change({ startDate }),
    setWeekdays(weekdays: readonly number[]) {
      pickedByHand.current = true
      change({ weekdays })
    },
  }
}

export type PlanStartState = ReturnType<typeof usePlanStart>
