export interface FactPart {
  readonly text: string
  /** Shown small beside the figure. */
  readonly unit: boolean
}

const number = /^[\d.,:−-]*\d[\d.,:−-]*$/

/** Splits a value such as "72 kg" into its figures and units; one without a figure stays whole. */
export function factParts(value: string): readonly FactPart[] {
  const words = value.split(' ')
  if (!words.some((word) => number.test(word))) return [{ text: value, unit: false }]
  return words.map((text) => ({ text, unit: !/\d/.test(text) }))
}
