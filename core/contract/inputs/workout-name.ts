import { customWorkoutLimits } from '../records/limits.ts'

/** The name as it is kept: no blanks around it and single ones within. */
export function parseName(value: unknown): string {
  if (typeof value !== 'string') throw new Error('Invalid name')
  const name = value.trim().replace(/\s+/g, ' ')
  if (name === '') throw new Error('A name needs at least one letter.')
  const { name: limit } = customWorkoutLimits
  if (name.length > limit) throw new Error(`A name can be at most ${limit} characters.`)
  return name
}
