import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { familyWorkouts } from './family-workouts.ts'
import { planCatalogFile, planFiles, type SeedFile } from './plan-files.ts'
import type { SeedWorkout } from './seed-workout.ts'
import { specialWorkouts } from './special-workouts.ts'
import { zwoText } from './zwo-text.ts'

/** The library that comes with the application, as the importer reads it. */
export type SeedLibrary = {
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

export async function seedLibrary(): Promise<SeedLibrary> {
  const workouts = [...(await specialWorkouts()), ...(await familyWorkouts())]
  return {
    workouts: workouts.map((workout) => ({ name: fileNameOf(workout), text: zwoText(workout) })),
    plans: await planFiles(workouts),
    planCatalog: await planCatalogFile(),
  }
}

function fileNameOf({ key }: SeedWorkout): string {
  return `${key.replaceAll(':', '-')}.zwo`
}

async function writeFiles(folder: string, files: readonly SeedFile[]): Promise<void> {
  await mkdir(folder, { recursive: true })
  await Promise.all(files.map((file) => writeFile(join(folder, file.name), file.text)))
}
