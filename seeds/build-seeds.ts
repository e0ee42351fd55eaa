import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { familyWorkouts } from './family-workouts.ts'
import { planCatalogFile, planFiles, type SeedFile } from './plan-files.ts'
import type { SeedWorkout } from './seed-workout.ts'
import { specialWorkouts } from './special-workouts.ts'
import { zwoText } from './zwo-text.ts'

/** The library that comes with the application, as the importer reads it. */
type SeedLibrary = {
  readonly workouts: readonly SeedFile[]
  readonly plans: readonly SeedFile[]
  readonly planCatalog: SeedFile
}

/** Writes the library into the folder, in place of what stands there: `workouts/` and `plans/`. */
export async function buildSeeds(targetFolder: string): Promise<void> {
  const { workouts, plans, planCatalog } = await seedLibrary()
  await rm(targetFolder, { recursive: true, force: true })
  await writeFiles(join(targetFolder, 'workouts'), workouts)
  await writeFiles(join(targetFolder, 'plans'), [...plans, planCatalog])
}

/** Writes the library as the one file that a packaged application reads. */
export async function buildCatalog(file: string): Promise<void> {
  await writeFile(file, JSON.stringify(await seedLibrary()))
}

async function seedLibrary(): Promise<SeedLibrary> {
  const workouts = [...(await specialWorkouts()), ...(await familyWorkouts())]
  return {
    workouts: workouts
      .map((workout) => ({ name: fileNameOf(workout), text: zwoText(workout) }))
      .sort((one, other) => (one.name < other.name ? -1 : 1)),
    plans: await planFiles(workouts),
    planCatalog: await planCatalogFile(),
  }
}

/** Begins with the workout's name: riders see the first of the list come in first, and nothing moves it after that. */
function fileNameOf({ name, key }: SeedWorkout): string {
  return `${`${name} ${key}`.toLowerCase().replace(/[^a-z0-9]+/g, '-')}.zwo`
}

async function writeFiles(folder: string, files: readonly SeedFile[]): Promise<void> {
  await mkdir(folder, { recursive: true })
  await Promise.all(files.map((file) => writeFile(join(folder, file.name), file.text)))
}
