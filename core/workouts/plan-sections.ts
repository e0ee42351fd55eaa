/*
 * Arranges plans for the library: sections by phase, groups by category within them, and plans by
 * volume within a group. Categories are indexed by id once, and each group's place is worked out
 * from its chain of parents before sorting. Plans whose category is unknown are still shown, under
 * a title taken from the plan itself.
 */
import { groupBy } from '../base/group-by.ts'
import type { EntityId } from '../base/ids.ts'
import type { PlanCategory, PlanPhase, PlanSummary, PlanVolume } from '../contract/records/plan-records.ts'

/** The plans of one phase, as the library shows them. */
interface PlanSection {
  readonly phase: PlanPhase
  readonly title: string
  readonly description: string
  readonly categories: readonly PlanGroup[]
}

export interface PlanGroup {
  readonly key: string
  readonly title: string
  readonly description: string
  readonly plans: readonly PlanSummary[]
}

export const phaseTitles: Readonly<Record<PlanPhase, string>> = {
  base: 'Base',
  build: 'Build',
  specialty: 'Specialty',
}
const phases: readonly PlanPhase[] = ['base', 'build', 'specialty']
const volumeOrder: Readonly<Record<PlanVolume, number>> = { low: 0, mid: 1, high: 2 }
/**
 * One more than the highest volume, so plans without a volume come last.
 */
const withoutVolume = 3

export function groupPlansByPhase({
  categories,
  plans,
}: {
  readonly categories: readonly PlanCategory[]
  readonly plans: readonly PlanSummary[]
}): PlanSection[] {
  const byId = new Map(categories.map((category) => [category.id, category]))
  const byPhase = groupBy(plans, (plan) => plan.phase)
  return phases.flatMap((phase) => {
    const ofPhase = byPhase.get(phase)
    // A phase without plans is left out altogether.
    if (!ofPhase) return []
    const root = categories.find((category) => category.phase === phase && category.parentId === undefined)
    return [
      {
        phase,
        title: root?.name ?? phaseTitles[phase],
        description: root?.description ?? '',
        categories: groupsOf(ofPhase, byId),
      },
    ]
  })
}

function groupsOf(
  plans: readonly PlanSummary[],
  categories: ReadonlyMap<EntityId, PlanCategory>,
): PlanGroup[] {
  // Plans without a category id are grouped by their written path; the prefix keeps such keys
  // apart from ids.
  const groups = groupBy(plans, (plan) => plan.categoryId ?? `path:${plan.categoryPath.join(' › ')}`)
  return [...groups]
    .map(([key, ofGroup]) => {
      const category = categories.get(key)
      const [first] = ofGroup
      return {
        place: placeOf(category, categories),
        group: {
          key,
          title: category?.name ?? first?.categoryPath.at(-1) ?? first?.name ?? '',
          description: category?.description ?? '',
          plans: ofGroup.toSorted(comparePlans),
        },
      }
    })
    .sort((a, b) => comparePlaces(a.place, b.place) || a.group.title.localeCompare(b.group.title, 'en'))
    .map(({ group }) => group)
}

/** The sort orders from the top category down; what has no known category stands last. */
function placeOf(
  category: PlanCategory | undefined,
  categories: ReadonlyMap<EntityId, PlanCategory>,
): readonly number[] {
  const place: number[] = []
  // Parents may form a loop in stored data. Meeting a category twice ends the climb.
  const visited = new Set<EntityId>()
  for (
    let at = category;
    at && !visited.has(at.id);
    at = at.parentId ? categories.get(at.parentId) : undefined
  ) {
    visited.add(at.id)
    // Parents go in front, so a child with order 2 under a top category with order 1 gets 1,2.
    place.unshift(at.sortOrder)
  }
  return place.length > 0 ? place : [Number.MAX_SAFE_INTEGER]
}

function comparePlaces(a: readonly number[], b: readonly number[]): number {
  // Finds the first level where the two differ. If there is none, a is the beginning of b or equal
  // to it, and the shorter place, the parent's, goes first: 1 stands before 1,2.
  const at = a.findIndex((order, index) => order !== b[index])
  if (at < 0) return a.length - b.length
  return at < b.length ? a[at]! - b[at]! : 1
}

function comparePlans(a: PlanSummary, b: PlanSummary): number {
  const order = (plan: PlanSummary) => (plan.volume ? volumeOrder[plan.volume] : withoutVolume)
  // Equal volumes are ordered by name.
  return order(a) - order(b) || a.name.localeCompare(b.name, 'en')
}
