import type { PlanSchedule } from '../contract/records/calendar-records.ts'
import type { PlanPhase } from '../contract/records/plan-records.ts'
import type { PlanInTheWay } from '../schedule/calendar/plan-moves.ts'
import { phaseTitles } from '../workouts/plan-sections.ts'

/** `Base - Low Volume` without its ending: the rider's hours already tell the volume. */
export function stripVolumeEnding(name: string): string {
  return name.replace(/\s+-\s+(low|mid|high)\s+volume$/i, '')
}

/** `Base plan: <name>`, as riders read it: without the ending for the volume. */
export function planTitleWithPhase(name: string, phase?: PlanPhase): string {
  const title = stripVolumeEnding(name)
  return phase ? `${phaseTitles[phase]} plan: ${title}` : title
}

export function schedulePlanTitle(schedule: Pick<PlanSchedule, 'planName' | 'planPhase'>): string {
  return planTitleWithPhase(schedule.planName, schedule.planPhase)
}

export function planInTheWayText({ plan, side }: PlanInTheWay): string {
  return `That would run into ${schedulePlanTitle(plan)}, which comes ${side} it on your calendar.`
}
