/** The cause alone, for a place whose title already says what failed. */
export function stripFailurePrefix(message: string, failure: string): string {
  return message.startsWith(`${failure}: `) ? message.slice(failure.length + 2) : message
}
