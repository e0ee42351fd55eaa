import type { Migration } from './migration.ts'

export const rideShapeSeconds: Migration = {
  version: 29,
  name: 'ride_shape_seconds',
  sql: `
ALTER TABLE ride ADD COLUMN shape_seconds INTEGER;
`,
}
