import type { RideSnapshot } from '#platform/ride/ride-snapshot.ts'

/** The part of a ramp test that only the rider ends. */
export function isOnRamp({ test }: Pick<RideSnapshot, 'test'>): boolean {
  return test?.kind === 'ramp' && test.part === 'ramp'
}
