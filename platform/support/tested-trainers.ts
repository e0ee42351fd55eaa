import type { TrainerFamily } from '#core/contract/records/trainer-family.ts'

/** The trainers that the makers have ridden themselves. */
const testedFamilies: ReadonlySet<string> = new Set<TrainerFamily>()

export function isTestedTrainer(family: string): boolean {
  return testedFamilies.has(family)
}
