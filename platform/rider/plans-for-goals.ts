import type { PlanSummary } from '#core/contract/records/plan-records.ts'
import type { RoutablePlan } from '#core/training/goals/plan-picking.ts'
import { planDayNumbers, planDaysPerWeek } from '#core/training/goals/plan-slots.ts'
import { planCategoryPath, planCategoryTable } from '#core/workouts/plan-categories.ts'
import type { AccountAccess } from '../account-access.ts'

/** The library's plans that can lead to a goal. */
export function plansForGoals(
  plans: Pick<AccountAccess['plans'], 'list' | 'get' | 'library'>,
): () => Promise<readonly RoutablePlan[]> {
  let known: Promise<readonly RoutablePlan[]> | undefined
  // a wizard asks with every step, and the whole library is a lot to read
  plans.library.subscribe(() => {
    known = undefined
  })

  async function read(): Promise<readonly RoutablePlan[]> {
    const summaries = (await plans.list()).plans
    const offered = await Promise.all(
      summaries.map(async (summary) => {
        const route = routeFields(summary)
        const plan = route && (await plans.get(summary.id))
        if (!plan) return []
        const { weeks } = plan
        return [{ ...route, daysPerWeek: planDaysPerWeek(weeks), planDays: planDayNumbers(weeks) }]
      }),
    )
    return offered.flat()
  }

  return () => {
    if (known) return known
    const reading = read()
    known = reading
    reading.catch(() => {
      if (known === reading) known = undefined
    })
    return reading
  }
}

function routeFields(plan: PlanSummary): Omit<RoutablePlan, 'daysPerWeek' | 'planDays'> | undefined {
  const { id, name, volume, hoursPerWeek, isMasters: masters, weekCount, discipline, collection } = plan
  const categoryKey = categoryKeys.get(plan.categoryPath.join('/'))
  if (discipline !== 'cycling' || collection === 'legacy') return undefined
  if (!volume || hoursPerWeek === undefined || !categoryKey) return undefined
  return { id, name, categoryKey, volume, masters, weekCount, hoursPerWeek }
}

const categoryKeys: ReadonlyMap<string, string> = new Map(
  planCategoryTable.map(({ key }) => [planCategoryPath(key).join('/'), key]),
)
