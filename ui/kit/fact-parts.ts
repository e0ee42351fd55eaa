interface FactPart {
  readonly text: string
  /** Shown small beside the figure. */
  readonly unit: boolean
}

/**
 * A word of its own, also "°C" or "/min", with the space before it and the dash that leads to another figure: "Z2"
 * is none, the " min–" of "30 min–2 h" is.
 */
const unit = /( ?(?<!\p{L})[°/]?\p{L}+(?:\/\p{L}+)?(?![\p{L}\d])–?)/u

/** Splits a value such as "1 h 30 min" into its figures and units; one without a figure stays whole. */
export function factParts(value: string): readonly FactPart[] {
  if (!/(?<!\p{L})\d/u.test(value)) return [{ text: value, unit: false }]
  // split keeps the words that the group caught: every second part
  return value
    .split(unit)
    .map((text, index) => ({ text, unit: index % 2 === 1 }))
    .filter(({ text }) => text !== '')
}
