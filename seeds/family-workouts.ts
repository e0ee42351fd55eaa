import { capitalize } from '#core/words/phrases.ts'
import { familyCatalog } from '#core/workouts/family-catalog.ts'
import type { WorkoutFamily } from '#core/workouts/workout-family.ts'
import { type ArrangedWorkout, arrangeWorkout } from './arrange-workout.ts'
import { seedId } from './seed-ids.ts'
import type { SeedWorkout } from './seed-workout.ts'
import { workoutNames } from './workout-names.ts'

/** Every family at every rung and length where its main set fits. */
export async function familyWorkouts(): Promise<SeedWorkout[]> {
  const workouts = familyCatalog.flatMap((family) =>
    family.durations.flatMap((minutes) => rungsAtLength(family, minutes)),
  )
  return Promise.all(workouts)
}

export function familyWorkoutKey(familyKey: string, rung: number, minutes: number): string {
  return `${familyKey}:${rung}:${minutes}`
}

/** From the hardest down, so that each rung can stay below the next. */
function rungsAtLength(family: WorkoutFamily, minutes: number): Promise<SeedWorkout>[] {
  let maxLoad = Number.POSITIVE_INFINITY
  const workouts: Promise<SeedWorkout>[] = []
  for (let rung = family.rungs.length; rung > 0; rung -= 1) {
    const arranged = arrangeWorkout(family, rung, minutes, maxLoad)
    if (!arranged) continue
    maxLoad = arranged.load
    workouts.push(familyWorkout(family, rung, minutes, arranged))
  }
  return workouts.reverse()
}

async function familyWorkout(
  family: WorkoutFamily,
  rung: number,
  minutes: number,
  { steps, texts, prescriptions }: ArrangedWorkout,
): Promise<SeedWorkout> {
  const key = familyWorkoutKey(family.key, rung, minutes)
  return {
    key,
    id: await seedId('workout', key),
    name: nameOf(family, rung, minutes),
    description: `${capitalize(prescriptions.join(', then '))}. ${riddenFamily(family, rung, minutes).summary}`,
    steps,
    texts,
    family: { id: family.id, rung },
  }
}

function nameOf(family: WorkoutFamily, rung: number, minutes: number): string {
  // the lengths of this workout are offered under one entry, whose name stays when the rider picks another length
  if (family.key === 'endurance-held') return family.name
  const name = workoutNames[family.key]?.[rung - 1]
  if (name === undefined) throw new Error(`Rung ${rung} of ${family.key} has no name`)
  return `${name} ${minutes}`
}

/** Of a merged family, the part that this workout rides. */
export function riddenFamily(family: WorkoutFamily, rung: number, minutes: number): WorkoutFamily {
  const words = family.prescription(family.rungs[rung - 1], minutes)
  const isRidden = (part: WorkoutFamily) =>
    rung <= part.rungs.length && part.prescription(part.rungs[rung - 1], minutes) === words
  return family.parts?.find(isRidden) ?? family
}
