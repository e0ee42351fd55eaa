import type { Day } from '#core/base/days.ts'

export type ChangeIconKind = 'heart' | 'scale' | 'bolt' | 'flag' | 'bars' | 'calendar' | 'asked'

/** A sentence; what changed stands out in it, names of plans are in italics. */
export type ChangeWords = readonly (string | { readonly bold: string } | { readonly italic: string })[]

/** One change as the rider reads it. */
export interface ChangeLogEntry {
  readonly id: string
  readonly date: Day
  readonly icon: ChangeIconKind
  readonly what: ChangeWords
  /** What the rider did. */
  readonly you?: string
  /** What else made the change. */
  readonly by?: string
}

/** Writes a weight given in kilograms in the rider's unit. */
export type WeightWords = (kilograms: number) => string
