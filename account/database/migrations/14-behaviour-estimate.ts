import type { Migration } from './migration.ts'

export const behaviourEstimate: Migration = {
  version: 14,
  name: 'behaviour_estimate',
  sql: `
CREATE TABLE behaviour_estimate (
  id TEXT PRIMARY KEY NOT NULL,
  question TEXT NOT NULL,
  as_of TEXT NOT NULL,
  evidence_hash TEXT NOT NULL,
  segmenter TEXT NOT NULL,
  summariser TEXT NOT NULL,
  judge TEXT NOT NULL,
  policy TEXT NOT NULL,
  writer TEXT NOT NULL,
  model TEXT,
  profile TEXT NOT NULL,
  usage TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX behaviour_estimate_lookup ON behaviour_estimate (question, judge, evidence_hash, created_at);
`,
}
