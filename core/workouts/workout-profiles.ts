import type { EntityId } from '../base/ids.ts'

/** The shape of a workout's work. */
type CatalogProfile = { readonly id: EntityId; readonly name: string }

const workoutProfileIds: readonly CatalogProfile[] = [
  { id: 'prf_00VXh7GJE8t0akIg5Zhw', name: 'Traditional' },
  { id: 'prf_00VXh7GJEgiicKLLTeIX', name: 'Intervals' },
  { id: 'prf_00VXh7GJEHt4YBTvqBmz', name: 'Over-unders' },
  { id: 'prf_00VXh7GJEzxSo3GN4mkM', name: 'Sustained power' },
  { id: 'prf_00VXh7GJEjuhZmFItbSs', name: 'Long suprathreshold' },
  { id: 'prf_00VXh7GJEZZsAo4CHhca', name: 'Steps' },
  { id: 'prf_00VXh7GJEEamEm6rV7lC', name: 'On-offs' },
  { id: 'prf_00VXh7GJEQzN2KxaErYD', name: 'With bursts' },
  { id: 'prf_00VXh7GJEZFiy32WW1vB', name: 'Float sets' },
  { id: 'prf_00VXh7GJE4BVehfEm3Ji', name: 'Attacks' },
  { id: 'prf_00VXh7GJE26pWYhBJ6dZ', name: 'Hard starts' },
  { id: 'prf_00VXh7GJEolp9c55sM0N', name: 'Mixed intervals' },
]

export function profileIdOf(name: string): EntityId {
  const profile = workoutProfileIds.find((row) => row.name === name)
  if (profile) return profile.id
  throw new Error(`No workout profile named "${name}"`)
}
