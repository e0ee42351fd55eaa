import type { GuessedField, RaceShape } from '#core/workouts/composer/compose-questions.ts'
import type { KnownWorkoutKind } from '#core/workouts/composer/workout-kinds.ts'

export const workoutKindWords: Readonly<Record<KnownWorkoutKind, string>> = {
  endurance: 'Endurance',
  recovery: 'Recovery',
  tempo: 'Tempo',
  sweetspot: 'Sweet spot',
  threshold: 'Threshold',
  overunder: 'Over-unders',
  vo2: 'VO2 max',
  anaerobic: 'Anaerobic',
  microintervals: 'Short on-offs',
  sprint: 'Sprints',
  race: 'Race simulation',
}

export const effortShapeWords: Readonly<
  Record<RaceShape, { readonly label: string; readonly meaning: string }>
> = {
  surges: { label: 'Surges, like a race', meaning: '20 s at 130% every 2 min, 92% between' },
  overunders: { label: 'Over-unders', meaning: '2 min at 95%, 1 min at 105%' },
  onoffs: { label: 'Short on-offs', meaning: '30 s at 120%, 30 s at 85%' },
  steady: { label: 'Steady', meaning: 'Held at 100%' },
}

/** What a question settles, as in "Ormelo chose how hard". */
export const questionSubjectWords: Readonly<Record<GuessedField, string>> = {
  kind: 'the kind of workout',
  shape: 'the shape of each effort',
  count: 'how many efforts',
  length: 'how long each one is',
  intensity: 'how hard',
  recovery: 'the time between efforts',
}
