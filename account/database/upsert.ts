interface UpsertOptions {
  /** The columns that tell whether the row is there already. */
  readonly on?: readonly string[]
  /** Columns that a second write leaves as they are. */
  readonly kept?: readonly string[]
  /** Columns that a second write changes only when it brings a value. */
  readonly keptWhenAbsent?: readonly string[]
}

/** Inserts a row, or updates it in place: a replaced row would take the rows that depend on it with it. */
export function upsertSql(
  table: string,
  columns: readonly string[],
  { on = ['id'], kept = [], keptWhenAbsent = [] }: UpsertOptions = {},
): string {
  const updates = columns
    .filter((column) => !on.includes(column) && !kept.includes(column))
    .map((column) =>
      keptWhenAbsent.includes(column)
        ? `${column} = COALESCE(excluded.${column}, ${table}.${column})`
        : `${column} = excluded.${column}`,
    )
  return `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})
    ON CONFLICT (${on.join(', ')}) DO UPDATE SET ${updates.join(', ')}`
}
