import type { Instant } from '../base/days.ts'

export const poundsPerKilogram = 2.20462

export function weightWords(kilograms: number, unit: 'kg' | 'lb'): string {
  return unit === 'lb'
    ? `${Math.round(kilograms * poundsPerKilogram)} lb`
    : `${Number(kilograms.toFixed(1))} kg`
}

/** With its decimal, as another application has it. */
export function importedWeightWords(kilograms: number, unit: 'kg' | 'lb'): string {
  return unit === 'lb' ? weightWords(kilograms, unit) : `${kilograms.toFixed(1)} kg`
}

/** The time of day where the rider is: `05:45`, or `5:45 AM`. */
export function formatClockTime(moment: Instant, clock: ClockStyle): string {
  const date = new Date(moment)
  return formatTimeOfDay(date.getHours() * 60 + date.getMinutes(), clock)
}

export type ClockStyle = '24h' | '12h'

/** From minutes after midnight. */
export function formatTimeOfDay(minutesOfDay: number, clock: ClockStyle): string {
  const hours = Math.floor(minutesOfDay / 60) % 24
  const minutes = String(minutesOfDay % 60).padStart(2, '0')
  if (clock === '24h') return `${String(hours).padStart(2, '0')}:${minutes}`
  return `${hours % 12 || 12}:${minutes} ${hours < 12 ? 'AM' : 'PM'}`
}
