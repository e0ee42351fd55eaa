import type { PlanSummary } from '../contract/records/plan-records.ts'
import type { GoalRoute } from '../training/goals/goal-route.ts'
import { planCategoryPath } from '../workouts/plan-categories.ts'

const usualHours = 5

/** The plans of the library that come nearest to those that lead to a goal, best first. */
export function otherPlans(
  library: readonly PlanSummary[],
  route: GoalRoute | undefined,
  count = 4,
): readonly PlanSummary[] {
  const proposed = route?.plans ?? []
  const ids = new Set([...proposed, route?.recommendation].flatMap((each) => each?.plan?.id ?? []))
  const categories = new Set(proposed.map(({ categoryKey }) => planCategoryPath(categoryKey).join('/')))
  const phases = new Set(library.flatMap(({ id, phase }) => (ids.has(id) && phase ? [phase] : [])))
  const hours = proposed.find(({ plan }) => plan)?.plan?.hoursPerWeek ?? usualHours

  const kinship = ({ categoryPath, phase }: PlanSummary) => {
    if (categories.has(categoryPath.join('/'))) return 0
    return phase && phases.has(phase) ? 1 : 2
  }
  const distance = ({ hoursPerWeek = hours }: PlanSummary) => Math.abs(hoursPerWeek - hours)
  return library
    .filter(
      ({ id, isMasters, discipline, collection, weekCount }) =>
        !ids.has(id) && !isMasters && discipline !== 'triathlon' && !collection && weekCount >= 2,
    )
    .sort((a, b) => kinship(a) - kinship(b) || distance(a) - distance(b) || byLetters.compare(a.name, b.name))
    .slice(0, count)
}

const byLetters = new Intl.Collator()
