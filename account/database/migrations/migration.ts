/**
 * A step of the schema. Existing files were written by these: once one has landed, it never changes. The window stays
 * empty meanwhile: a change to each ride writes all its samples again, which takes seconds.
 */
export interface Migration {
  readonly version: number
  readonly name: string
  /** Any number of statements, run at once and without parameters. */
  readonly sql: string
}
