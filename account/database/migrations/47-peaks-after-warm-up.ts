import type { Migration } from './migration.ts'

// The highest heart rate of a ride came from its first minutes too, in which a dry strap may count double. Without it
// the samples tell it anew, once. A server would send the old ones again: those stay.

export const peaksAfterWarmUp: Migration = {
  version: 47,
  name: 'peaks_after_warm_up',
  sql: `
UPDATE ride SET heart_rate_peak_bpm = NULL
  WHERE samples_fetched = 1 AND heart_rate_peak_bpm IS NOT NULL
    AND EXISTS (SELECT 1 FROM sync_state WHERE key = 'userId' AND value GLOB 'dac_*');
`,
}
