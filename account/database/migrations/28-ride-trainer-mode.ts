import type { Migration } from './migration.ts'

export const rideTrainerMode: Migration = {
  version: 28,
  name: 'ride_trainer_mode',
  sql: `
ALTER TABLE ride ADD COLUMN trainer_mode TEXT;
`,
}
