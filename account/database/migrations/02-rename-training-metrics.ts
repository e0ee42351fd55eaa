import type { Migration } from './migration.ts'

export const renameTrainingMetrics: Migration = {
  version: 2,
  name: 'rename_training_metrics',
  sql: `
ALTER TABLE workout RENAME COLUMN tss TO load;
ALTER TABLE workout RENAME COLUMN intensity_factor TO effort;
ALTER TABLE workout RENAME COLUMN normalized_pct TO weighted_pct;
DROP INDEX workout_tss;
CREATE INDEX workout_load ON workout (load);

ALTER TABLE ride RENAME COLUMN normalized_power_watts TO weighted_power_watts;
ALTER TABLE ride RENAME COLUMN intensity_factor TO effort;
ALTER TABLE ride RENAME COLUMN tss TO load;
ALTER TABLE ride RENAME COLUMN np_curve TO weighted_curve;

ALTER TABLE plan RENAME COLUMN tss_per_week TO load_per_week;
ALTER TABLE plan RENAME COLUMN cycling_tss TO cycling_load;
ALTER TABLE plan RENAME COLUMN week_tss TO week_load;
ALTER TABLE plan_week RENAME COLUMN cycling_tss TO cycling_load;
ALTER TABLE plan_item RENAME COLUMN tss TO load;
ALTER TABLE plan_item RENAME COLUMN intensity_factor TO effort;
ALTER TABLE scheduled_workout RENAME COLUMN tss TO load;
ALTER TABLE scheduled_workout RENAME COLUMN intensity_factor TO effort;
`,
}
