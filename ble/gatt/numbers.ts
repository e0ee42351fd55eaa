/** The remainder that never is negative: the distance between two readings of a counter that wraps. */
export function positiveMod(value: number, modulus: number): number {
  return ((value % modulus) + modulus) % modulus
}

export function clamp(value: number, low: number, high: number): number {
  return Math.min(high, Math.max(low, value))
}
