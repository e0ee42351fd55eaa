import type { RouteNote } from '../training/goals/goal-route.ts'
import { formatHours } from './durations.ts'
import { tooFewDaysText } from './plans.ts'

/** What does not fit about the plans that lead to a goal. */
export function planFitNote(note: RouteNote): string {
  switch (note.code) {
    case 'short':
      return 'Your event is under eight weeks away, so the plan keeps you sharp rather than building.'
    case 'no_taper':
      return 'This plan has no taper before your event.'
    case 'no_plan':
      return 'Ormelo has no plan of this kind yet, so those weeks stay open.'
    case 'volume_missing':
      return 'No plan of this kind fits your hours exactly; this is the closest.'
    case 'over_hours':
      return `The lightest plan of this kind takes about ${formatHours(note.planHours)} a week, more than your ${formatHours(note.riderHours)}. Similar rides… finds shorter ones.`
    case 'too_few_days':
      return tooFewDaysText(note)
    case 'long_horizon':
      return 'Your event is a long way off: after the build, the plan keeps you sharp until it.'
  }
}
