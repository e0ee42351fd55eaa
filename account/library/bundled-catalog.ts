import { readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { present } from '#core/base/present.ts'
import { isMissingFile } from '../session/missing-file.ts'
import type { LibraryFile } from './import-report.ts'

/** The workouts and plans that come with the application. */
export interface BundledCatalog {
  readonly workouts: readonly LibraryFile[]
  readonly plans: readonly LibraryFile[]
  readonly planCatalog?: LibraryFile
  /** When it was made: a later version of the application may bring another. */
  readonly stamp?: string
}

interface CatalogPlace {
  readonly packaged: boolean
  /** Where a packaged build keeps `catalog.json`. */
  readonly resourcesPath: string
  readonly seedsDir: string
}

const planFileName = /-pln_[0-9a-z]{20}\.json$/i
const planCatalogName = 'plan-catalog.json'

/** Nothing where there is no library, or the one of that stamp. */
export async function readBundledCatalog(
  { packaged, resourcesPath, seedsDir }: CatalogPlace,
  knownStamp?: string,
): Promise<BundledCatalog | undefined> {
  const path = packaged ? join(resourcesPath, 'catalog.json') : join(seedsDir, 'workouts')
  const made = await unlessMissing(stat(path))
  const stamp = String(made?.mtimeMs)
  if (!made || stamp === knownStamp) return undefined
  const catalog = packaged
    ? // written by our own build beside the application that reads it
      (JSON.parse(await readFile(path, 'utf8')) as BundledCatalog)
    : await readSeedFolder(seedsDir)
  return catalog && { ...catalog, stamp }
}

/** The source tree's own files, or nothing when it holds no workouts. */
export async function readSeedFolder(seedsDir: string): Promise<BundledCatalog | undefined> {
  const workoutsDir = join(seedsDir, 'workouts')
  const plansDir = join(seedsDir, 'plans')
  const workoutNames = (await namesIn(workoutsDir)).filter((name) => name.endsWith('.zwo'))
  if (workoutNames.length === 0) return undefined
  const planNames = await namesIn(plansDir)
  return present({
    workouts: await readFiles(workoutsDir, workoutNames),
    plans: await readFiles(
      plansDir,
      planNames.filter((name) => planFileName.test(name)),
    ),
    planCatalog: planNames.includes(planCatalogName)
      ? (await readFiles(plansDir, [planCatalogName]))[0]
      : undefined,
  })
}

async function namesIn(folder: string): Promise<string[]> {
  return ((await unlessMissing(readdir(folder))) ?? []).sort()
}

function readFiles(folder: string, names: readonly string[]): Promise<LibraryFile[]> {
  return Promise.all(names.map(async (name) => ({ name, text: await readFile(join(folder, name), 'utf8') })))
}

async function unlessMissing<T>(reading: Promise<T>): Promise<T | undefined> {
  return reading.catch((error: unknown) => {
    if (isMissingFile(error)) return undefined
    throw error
  })
}
