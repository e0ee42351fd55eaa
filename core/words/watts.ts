/** `240 to 260 W` */
export function wattRangeWords(low: number, high: number): string {
  return `${low} to ${high} W`
}
