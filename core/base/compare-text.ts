/** For sorting ids, days and instants: the order of their characters, the same in every language. */
export function compareText(a: string, b: string): number {
  if (a === b) return 0
  return a < b ? -1 : 1
}
