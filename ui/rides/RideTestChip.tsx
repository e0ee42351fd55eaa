import type { RideTest } from '#core/contract/ride-records.ts'
import { TestChip } from '../kit/TestChip.tsx'

/** Marks a ride that was a test, with the FTP it gave. */
export function RideTestChip({ test }: { readonly test: RideTest | undefined }) {
  if (!test) return null
  return test.kind === 'heart' ? <TestChip kind="heart" /> : <TestChip result={test.result?.ftpWatts} />
}
