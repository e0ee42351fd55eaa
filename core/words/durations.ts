import { numberWord } from './numbers.ts'
import { capitalize } from './phrases.ts'

/** `1 h 30 min`, from seconds. */
export function formatDuration(seconds: number): string {
  const minutes = Math.round(seconds / 60)
  if (minutes < 60) return `${minutes} min`
  const rest = minutes % 60
  return rest === 0 ? `${minutes / 60} h` : `${Math.floor(minutes / 60)} h ${rest} min`
}

/** `45 s`, `8 min` or `1 min 30 s` */
export function formatEffortLength(seconds: number): string {
  const whole = Math.round(seconds)
  if (whole < 60) return `${whole} s`
  const minutes = `${Math.floor(whole / 60)} min`
  return whole % 60 === 0 ? minutes : `${minutes} ${whole % 60} s`
}

/** `1:02:05` or `1:05`, from seconds. */
export function formatClock(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.round(seconds)) : 0
  const hours = Math.floor(whole / 3600)
  const minutes = Math.floor(whole / 60) % 60
  const tail = `:${twoDigits(whole % 60)}`
  return hours > 0 ? `${hours}:${twoDigits(minutes)}${tail}` : `${minutes}${tail}`
}

/** `1:30` for hours and minutes, from seconds. */
export function formatHoursMinutesClock(seconds: number): string {
  const minutes = Math.round(Math.max(0, seconds) / 60)
  return `${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}`
}

/** `30m`, from seconds. */
export function formatMinutesShort(seconds: number): string {
  return `${Math.round(Math.max(0, seconds) / 60)}m`
}

/** `1 h 15`, from whole minutes. */
export function formatRideMinutes(minutes: number): string {
  return minutes < 60 ? `${minutes} min` : hoursText(minutes)
}

/** As `formatRideMinutes`, from hours. */
export function formatHours(hours: number): string {
  return formatRideMinutes(Math.round(hours * 60))
}

/** As `formatRideMinutes`, from seconds. */
export function formatShortDuration(seconds: number): string {
  // a ride that has just begun took some time all the same
  return seconds > 0 && seconds < 30 ? `${Math.ceil(seconds)} s` : formatRideMinutes(Math.round(seconds / 60))
}

/** As `formatShortDuration`, in one piece where a line wraps. */
export function unbrokenDuration(seconds: number): string {
  return unbrokenLengths(formatShortDuration(seconds))
}

/** Keeps each length in a text, such as `1 h 30` or `2 × 20 min`, in one piece where a line wraps. */
export function unbrokenLengths(text: string): string {
  return text.replace(/(?:\d+ × )?\d+ (?:h(?: \d\d)?|min|s)\b/g, (length) => length.replaceAll(' ', '\u00a0'))
}

/** Like `formatRideMinutes`, but an hour still reads `60 min`: the length of a usual day. */
export function formatMinutes(minutes: number): string {
  return minutes <= 60 ? `${minutes} min` : hoursText(minutes)
}

/** A break as a rider tells of it, from days: `Three weeks`, `13 days`. */
export function daysInWords(days: number): string {
  if (days < 14) return spelledCount(days, 'day')
  if (days < 61) return spelledCount(Math.round(days / 7), 'week')
  if (days < 548) return spelledCount(Math.round(days / 30.4), 'month')
  return spelledCount(Math.round(days / 365), 'year')
}

function spelledCount(count: number, unit: string): string {
  const words = count === 0 ? 'No' : count <= 12 ? capitalize(numberWord(count)) : String(count)
  return `${words} ${unit}${count === 1 ? '' : 's'}`
}

function hoursText(minutes: number): string {
  const hours = Math.floor(minutes / 60)
  return minutes % 60 === 0 ? `${hours} h` : `${hours} h ${twoDigits(minutes % 60)}`
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
