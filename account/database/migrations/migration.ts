/** A step of the schema. Existing files were written by these: once one has landed, it never changes. */
export interface Migration {
  readonly version: number
  readonly name: string
  /** Any number of statements, run at once and without parameters. */
  readonly sql: string
}
