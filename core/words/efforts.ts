/** How hard a ride is on the whole; 1 is an hour at FTP. */
export function effortWord(effort: number): 'easy' | 'steady' | 'hard' | 'very hard' {
  if (effort < 0.65) return 'easy'
  if (effort < 0.8) return 'steady'
  return effort < 0.9 ? 'hard' : 'very hard'
}

/** `0.82` */
export function formatEffort(effort: number): string {
  return effort.toFixed(2)
}
