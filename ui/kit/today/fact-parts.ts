export interface FactPart {
  readonly text: string
  /** Shown small beside the figure. */
  readonly unit: boolean
}

/** Splits a value such as "1 h 30 min" into its figures and units; one without a figure stays whole. */
export function factParts(value: string): readonly FactPart[] {
  if (!/\d/.test(value)) return [{ text: value, unit: false }]
  // split keeps the words that the group caught: every second part
  return value
    .split(/(\p{L}+)/u)
    .map((text, index) => ({ text, unit: index % 2 === 1 }))
    .filter(({ text }) => text !== '')
}
