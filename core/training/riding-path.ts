import type { OnboardingState } from '#core/contract/athlete-records.ts'

/** What the rider answered and chose about their riding so far. */
export type BaselineChoice = NonNullable<OnboardingState['baseline']>

export type RidingPathKind = NonNullable<BaselineChoice['path']>
