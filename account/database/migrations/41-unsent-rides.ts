import type { Migration } from './migration.ts'

// Whether the server has a ride's samples stands behind them in its row. What waits to be sent is found by this.

export const unsentRides: Migration = {
  version: 41,
  name: 'unsent_rides',
  sql: `
CREATE INDEX ride_unsent ON ride (id, started_at) WHERE samples_on_server = 0;
`,
}
