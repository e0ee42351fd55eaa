/** `4%`, whichever way the share goes. */
export function percentOf(share: number): string {
  return `${Math.round(Math.abs(share) * 100)}%`
}
