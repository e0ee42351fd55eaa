import { requireText } from '#account/input-checks.ts'
import { parseCustomWorkout, saveCustomWorkout } from '#account/library/custom-workout.ts'
import type { PlanStore } from '#account/library/plan-store.ts'
import { findSimilarWorkouts, parseSimilarRequest } from '#account/library/similar-workouts.ts'
import { parseName } from '#account/library/workout-name.ts'
import { parseWorkoutQuery } from '#account/library/workout-query.ts'
import type { WorkoutStore } from '#account/library/workout-store.ts'
import type { ServerCalls } from '#account/sync/server-calls.ts'
import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { LibraryCalls } from '#core/contract/account-calls.ts'
import { WorkoutDescription } from '#core/contract/records/described-workout-records.ts'
import type { LibraryImportStatus } from '#core/contract/records/session-state.ts'
import { type Handlers, parseWith } from './handlers.ts'

export interface LibraryHandlerOptions {
  readonly workouts: WorkoutStore
  readonly plans: PlanStore
  readonly libraryStatus: () => LibraryImportStatus
  readonly server: Pick<ServerCalls, 'describeWorkout'>
  readonly userId: EntityId
  readonly now: () => Instant
}

export function libraryHandlers({
  workouts,
  plans,
  libraryStatus,
  server,
  userId,
  now,
}: LibraryHandlerOptions): Handlers<LibraryCalls> {
  return {
    'workouts:list': (query) => workouts.list(parseWorkoutQuery(query)),
    'workouts:get': (id) => workouts.get(requireText(id, 'workout id')),
    'workouts:library': libraryStatus,
    'workouts:similar': (request) => findSimilarWorkouts(workouts, parseSimilarRequest(request)),
    'workouts:rename': async (id, name) => {
      if (await workouts.rename(requireText(id, 'workout id'), parseName(name), now())) return
      throw new Error('Only a workout you brought in can be renamed.')
    },
    'workouts:describe': (text) =>
      server.describeWorkout(parseWith(WorkoutDescription, { text }, 'Invalid description').text),
    'workouts:saveCustom': (workout) =>
      saveCustomWorkout(parseCustomWorkout(workout), { workouts, ownerId: userId, now }),
    'plans:list': () => plans.list(),
    'plans:get': (id) => plans.get(requireText(id, 'plan id')),
    'plans:library': libraryStatus,
  }
}
