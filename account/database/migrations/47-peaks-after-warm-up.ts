import type { Migration } from './migration.ts'

// The highest heart rate of a ride came from its first minutes too, in which a dry strap may count double. The samples
// tell it anew for rides until then; to write it into each ride would write all its samples again. A server would send
// the old ones again: those stay.

export const peaksAfterWarmUp: Migration = {
  version: 47,
  name: 'peaks_after_warm_up',
  sql: `
DELETE FROM settings WHERE key = 'baseline.peaks';
INSERT INTO settings (key, value, updated_at)
  SELECT 'baseline.oldPeaksUntil', json_quote(MAX(started_at)), MAX(started_at) FROM ride
  WHERE EXISTS (SELECT 1 FROM sync_state WHERE key = 'userId' AND value GLOB 'dac_*')
  HAVING COUNT(*) > 0;
`,
}
