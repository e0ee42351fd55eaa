import type { RoutePlan } from './goal-route.ts'

/** The plans of a route as one tells of them: what keeps the rider sharp again and again is one long stretch. */
export function routeStretches(plans: readonly RoutePlan[]): readonly RoutePlan[] {
  const stretches: RoutePlan[] = []
  for (const each of plans) {
    const before = stretches.at(-1)
    const goesOn = before?.role === 'hold' && each.role === 'hold' && before.plan?.id === each.plan?.id
    if (goesOn) {
      stretches[stretches.length - 1] = {
        ...before,
        endDate: each.endDate,
        weeks: before.weeks + each.weeks,
      }
    } else stretches.push(each)
  }
  return stretches
}
