import { roundTo } from '#core/base/statistics.ts'

/** `148 bpm`, or a dash */
export function formatRoundedUnit(value: number | undefined, unit: string): string {
  return value === undefined ? '—' : `${Math.round(value)} ${unit}`
}

/** `+3.5`, `-12`, `0` */
export function formatSignedTenths(value: number): string {
  const rounded = roundTo(value, 1)
  return `${rounded > 0 ? '+' : ''}${rounded || 0}`
}
