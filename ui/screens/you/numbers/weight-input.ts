import { weightLimits } from '#core/contract/records/limits.ts'
import { poundsPerKilogram } from '#core/words/measures.ts'

type WeightUnit = 'kg' | 'lb'

const pounds = {
  min: Math.ceil(weightLimits.min * poundsPerKilogram),
  max: Math.floor(weightLimits.max * poundsPerKilogram),
} as const

/** A stored weight as the rider reads and types it. */
export function shownWeight(kilograms: number, unit: WeightUnit): number {
  return unit === 'lb' ? Math.round(kilograms * poundsPerKilogram) : Number(kilograms.toFixed(1))
}

/**
 * What was typed, in kilograms: the stored weight, which is more exact than what the rider reads, when they left it as
 * it was. It fails with a sentence for the rider.
 */
export function typedWeight(value: number, unit: WeightUnit, stored?: number): number {
  if (stored !== undefined && value === shownWeight(stored, unit)) return stored
  if (unit === 'kg') return value
  if (value < pounds.min || value > pounds.max) {
    throw new Error(`Weight must be between ${pounds.min} and ${pounds.max} lb.`)
  }
  return value / poundsPerKilogram
}
