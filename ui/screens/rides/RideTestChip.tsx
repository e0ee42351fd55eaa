import type { RideTest } from '#core/contract/records/ride-records.ts'
import { TestChip } from '../../parts/marks/TestChip.tsx'

/** Marks a ride that was a test, with the FTP it gave. */
export function RideTestChip({ test }: { readonly test: RideTest | undefined }) {
  if (!test) return null
  return test.kind === 'heart' ? <TestChip kind="heart" /> : <TestChip result={test.result?.ftpWatts} />
}
