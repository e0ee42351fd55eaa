import type { EntityId } from '#core/base/ids.ts'
import { orLog } from '#core/base/or-log.ts'
import type { PlannedDayFit } from '#core/schedule/planned-day-fit.ts'
import type { LoggedFit, WeekStore } from './week-store.ts'

/** Remembers what the rider did with a planned ride that is too long for its day. Nobody waits for it. */
export function logFitAction(
  week: Pick<WeekStore, 'logFit'>,
  scheduledWorkoutId: EntityId,
  planned: Pick<PlannedDayFit, 'fit' | 'plannedSeconds'> | undefined,
  action: LoggedFit['action'],
): void {
  if (!planned || planned.fit.fits) return
  const { slotMinutes } = planned.fit
  const { plannedSeconds } = planned
  queueMicrotask(() => {
    void orLog(
      week.logFit({ scheduledWorkoutId, slotMinutes, plannedSeconds, action }),
      `[week] could not log "${action}" for scheduled workout ${scheduledWorkoutId}`,
    )
  })
}
