import type { Migration } from './migration.ts'

// Each file that came in wrote the lists of all others anew: settings of up to 20,000 entries. Now a file is a row.

/** The entries of a list among the settings, which may be damaged. */
const entriesOf = (key: string, type: string) =>
  `settings, json_each(CASE WHEN json_valid(settings.value) THEN settings.value ELSE '[]' END) AS entry
   WHERE settings.key = '${key}' AND entry.type = '${type}'`

const arrivalFields = [
  'id',
  'name',
  'kind',
  'at',
  'batchId',
  'outcome',
  'rideId',
  'startedAt',
  'workoutId',
  'workoutName',
]

export const folderFiles: Migration = {
  version: 43,
  name: 'folder_files',
  sql: `
CREATE TABLE folder_file (key TEXT PRIMARY KEY, is_waiting INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX folder_file_waiting ON folder_file (key) WHERE is_waiting = 1;
CREATE TABLE folder_arrival (
  number INTEGER PRIMARY KEY,
  id TEXT NOT NULL,
  name TEXT NOT NULL,
  kind TEXT NOT NULL,
  at TEXT NOT NULL,
  batch_id TEXT NOT NULL,
  outcome TEXT NOT NULL,
  ride_id TEXT,
  started_at TEXT,
  workout_id TEXT,
  workout_name TEXT
);
CREATE INDEX folder_arrival_batch ON folder_arrival (batch_id);

INSERT OR IGNORE INTO folder_file SELECT entry.value, 0 FROM ${entriesOf('folder.seen', 'text')};
INSERT OR IGNORE INTO folder_file SELECT entry.value, 1 FROM ${entriesOf('folder.backlog', 'text')};
INSERT OR IGNORE INTO folder_arrival
  (id, name, kind, at, batch_id, outcome, ride_id, started_at, workout_id, workout_name)
  SELECT ${arrivalFields.map((field) => `json_extract(entry.value, '$.${field}')`).join(', ')}
  FROM ${entriesOf('folder.arrivals', 'object')} ORDER BY entry.key DESC;
DELETE FROM settings WHERE key IN ('folder.seen', 'folder.backlog', 'folder.arrivals');
`,
}
