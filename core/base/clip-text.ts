/** One line of at most `limit` characters; a longer text ends in "…". */
export function clipText(text: string, limit: number): string {
  const line = text.replace(/\s+/g, ' ').trim()
  return line.length > limit ? `${line.slice(0, limit - 1)}…` : line
}
