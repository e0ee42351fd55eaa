export const unexpectedFailureText = 'Something unexpected went wrong. Try again.'

/** The sentence to show for a failure: its own message, or a general one when it has none. */
export function errorMessageOf(error: unknown, general = unexpectedFailureText): string {
  return error instanceof Error && error.message.trim() !== '' ? error.message : general
}

/** The fields of an unknown value, or nothing when it is not a record. */
export function recordOf(value: unknown): Readonly<Record<string, unknown>> | undefined {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : undefined
}
