import type { Migration } from './migration.ts'

// Power curves took the time of pauses out, as if efforts with rests between them were one long effort. A ride without
// its weighted curve gets both anew in the background. A server would send the old ones again, and a ride's spikes are
// only known to what saved it: those stay.

export const curvesWithPauses: Migration = {
  version: 45,
  name: 'curves_with_pauses',
  sql: `
UPDATE ride SET weighted_curve = NULL
  WHERE samples_fetched = 1 AND power_spikes IS NULL
    AND unixepoch(ended_at) - unixepoch(started_at) > duration_seconds + 2
    AND EXISTS (SELECT 1 FROM sync_state WHERE key = 'userId' AND value GLOB 'dac_*');
`,
}
