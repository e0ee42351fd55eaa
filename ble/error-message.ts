/** What a thrown value says, word for word: texts that devices and libraries give are shown to the rider. */
export function errorMessage(value: unknown): string {
  return value instanceof Error ? value.message : String(value)
}
