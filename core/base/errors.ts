const unexpectedFailureText = 'Something unexpected went wrong. Try again.'

/** The sentence to show for a failure: its own message, or a general one when it has none. */
export function errorMessageOf(error: unknown, general = unexpectedFailureText): string {
  return error instanceof Error && error.message.trim() !== '' ? error.message : general
}
