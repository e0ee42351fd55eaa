const ages = { from: 10, to: 100 } as const

/** What most people of an age reach, or nothing while the text names no age. */
export function maxHeartRateOfAge(text: string): number | undefined {
  const age = /^\d+$/.test(text.trim()) ? Number(text) : Number.NaN
  return age >= ages.from && age <= ages.to ? Math.round(208 - 0.7 * age) : undefined
}
