import type { Migration } from './migration.ts'

export const weekSlotKinds: Migration = {
  version: 13,
  name: 'week_slot_kinds',
  sql: `
ALTER TABLE week_slot ADD COLUMN long_ride INTEGER;
ALTER TABLE week_slot ADD COLUMN commute INTEGER;
ALTER TABLE week_slot ADD COLUMN commute_out TEXT;
ALTER TABLE week_slot ADD COLUMN commute_back TEXT;
UPDATE week_slot SET kind = 'early_morning' WHERE kind = 'before_work';
UPDATE week_slot SET kind = 'midday' WHERE kind = 'lunch';
UPDATE week_slot SET kind = 'late_afternoon' WHERE kind = 'after_work';
UPDATE week_slot SET kind = 'late_morning', long_ride = 1 WHERE kind = 'long_ride';
`,
}
