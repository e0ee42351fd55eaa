/** A line for the application's log, with what went wrong. */
export type Log = (line: string, ...details: readonly unknown[]) => void
