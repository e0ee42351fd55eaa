/** How hard a ride is on the whole, by the figure that is shown for it; 1 is an hour at FTP. */
export function effortWord(effort: number): 'easy' | 'steady' | 'hard' | 'very hard' {
  const shown = Number(formatEffort(effort))
  if (shown < 0.65) return 'easy'
  if (shown < 0.8) return 'steady'
  return shown < 0.9 ? 'hard' : 'very hard'
}

/** `0.82` */
export function formatEffort(effort: number): string {
  return effort.toFixed(2)
}
