import type { Instant } from '../base/days.ts'

export const poundsPerKilogram = 2.20462

export function weightWords(kilograms: number, unit: 'kg' | 'lb'): string {
  return unit === 'lb'
    ? `${Math.round(kilograms * poundsPerKilogram)} lb`
    : `${Number(kilograms.toFixed(1))} kg`
}

/** The time of day where the rider is: `05:45`, or `5:45 AM`. */
export function formatClockTime(moment: Instant, clock: '24h' | '12h'): string {
  const date = new Date(moment)
  const hours = date.getHours()
  const minutes = String(date.getMinutes()).padStart(2, '0')
  if (clock === '24h') return `${String(hours).padStart(2, '0')}:${minutes}`
  return `${hours % 12 || 12}:${minutes} ${hours < 12 ? 'AM' : 'PM'}`
}
