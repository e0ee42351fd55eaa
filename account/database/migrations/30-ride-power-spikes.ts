import type { Migration } from './migration.ts'

export const ridePowerSpikes: Migration = {
  version: 30,
  name: 'ride_power_spikes',
  sql: `
ALTER TABLE ride ADD COLUMN power_spikes TEXT;
`,
}
