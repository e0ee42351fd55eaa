/** How long steps, blocks or intervals last together. */
export function secondsOf(pieces: readonly { readonly seconds: number }[]): number {
  return pieces.reduce((sum, piece) => sum + piece.seconds, 0)
}
