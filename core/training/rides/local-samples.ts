import type { RideWithSamples } from '../../contract/records/ride-records.ts'

/** The ride's samples are kept on the server only. */
export function lacksLocalSamples({
  samples,
  metrics,
}: Pick<RideWithSamples, 'samples' | 'metrics'>): boolean {
  return samples.length === 0 && metrics.durationSeconds > 0
}
