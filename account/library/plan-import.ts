import { type Instant, instantOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import type { PlanCategory, PlanPhase } from '#core/contract/records/plan-records.ts'
import { htmlToText } from '#core/workouts/html-to-text.ts'
import { giveWay } from '../database/give-way.ts'
import { sha256Hex } from './content-hash.ts'
import {
  expectId,
  expectList,
  expectObject,
  expectSchemaVersion,
  expectString,
  orNothing,
} from './file-fields.ts'
import {
  type FileOutcome,
  failedFile,
  type ImportReport,
  importReport,
  type LibraryFile,
} from './import-report.ts'
import { expectPhase, parsePlanFile, planFromFile } from './plan-file.ts'
import type { PlanStore } from './plan-store.ts'

interface PlanImportOptions {
  readonly now?: () => Instant
  /** Another number brings every plan in again. */
  readonly format?: number
}

const currentFormat = 2
const systemNow = () => instantOf(Date.now())

/** Brings plans in, as far as they changed since the last time. */
export async function importPlans(
  store: PlanStore,
  files: readonly LibraryFile[],
  { now = systemNow, format = currentFormat }: PlanImportOptions = {},
): Promise<ImportReport> {
  const hashes = await store.hashes('seed')
  const knownCategories = await store.categoryIds()
  const outcomes: FileOutcome[] = []
  for (const { name, text } of files) {
    try {
      const file = parsePlanFile(JSON.parse(text))
      const { id } = file.plan
      const categoryId = planCategoryIdOf(file.categoryIds, knownCategories)
      // a category that arrives later changes the plan too
      const contentHash = sha256Hex(`${format}\n${categoryId ?? ''}\n${text}`)
      const known = hashes.get(id)
      if (known !== contentHash) {
        await store.replace(planFromFile(file, { contentHash, categoryId, at: now() }))
        hashes.set(id, contentHash)
      }
      const outcome = known === undefined ? 'added' : 'updated'
      outcomes.push({ name, outcome: known === contentHash ? 'unchanged' : outcome })
    } catch (error) {
      outcomes.push(failedFile(name, error))
    }
    await giveWay()
  }
  return importReport(outcomes)
}

/** Stores the tree of each phase's first category and tells how many categories that makes. */
export async function importPlanCatalog(
  store: PlanStore,
  text: string,
  { now = systemNow }: Pick<PlanImportOptions, 'now'> = {},
): Promise<number> {
  const at = now()
  const categories = parsePlanCatalogFile(JSON.parse(text)).flatMap(({ phase, categories: [first] }) =>
    first ? categoryRecords(first, { phase, sortOrder: 0, createdAt: at, updatedAt: at }) : [],
  )
  await store.upsertCategories(categories)
  return categories.length
}

function planCategoryIdOf(ids: readonly EntityId[], known: ReadonlySet<EntityId>): EntityId | undefined {
  const last = ids.at(-1)
  return last !== undefined && known.has(last) ? last : undefined
}

interface CatalogPhase {
  readonly phase: PlanPhase
  readonly categories: readonly CatalogCategory[]
}

interface CatalogCategory {
  readonly id: EntityId
  readonly name: string
  readonly description: string
  readonly subcategories: readonly CatalogCategory[]
}

function parsePlanCatalogFile(value: unknown): readonly CatalogPhase[] {
  const file = expectObject(value, 'catalog')
  expectSchemaVersion(file.schemaVersion)
  return expectList(file.phases, 'phases', (entry, path) => {
    const phase = expectObject(entry, path)
    return {
      phase: expectPhase(phase.phase, `${path}.phase`),
      categories: expectList(phase.categories, `${path}.categories`, parseCatalogCategory),
    }
  })
}

function parseCatalogCategory(value: unknown, path: string): CatalogCategory {
  const category = expectObject(value, path)
  expectList(category.planIds, `${path}.planIds`, expectId('plan'))
  return {
    id: expectId('planCategory')(category.id, `${path}.id`),
    name: htmlToText(expectString(category.name, `${path}.name`)),
    description: htmlToText(
      orNothing(category.descriptionText, `${path}.descriptionText`, expectString) ?? '',
    ),
    subcategories: expectList(category.subcategories, `${path}.subcategories`, parseCatalogCategory),
  }
}

/** The category, then everything below it. */
function categoryRecords(
  { id, name, description, subcategories }: CatalogCategory,
  place: Omit<PlanCategory, 'id' | 'name' | 'description'>,
): PlanCategory[] {
  return [
    present({ id, name, description, ...place }),
    ...subcategories.flatMap((child, sortOrder) =>
      categoryRecords(child, { ...place, parentId: id, sortOrder }),
    ),
  ]
}
