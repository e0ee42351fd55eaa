import { addDays, type Day, daysBetween, mondayOf, todayLocalDate, weekdayOf } from './days.ts'

export const weekdayNames = [
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
  'Sunday',
] as const
export const shortWeekdayNames = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'] as const
const monthNames = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const

export function splitDay(day: Day): readonly [year: number, month: number, date: number] {
  const [year, month, date] = day.split('-').map(Number)
  return [year!, month!, date!]
}

/** Months count from 1. */
export function shortMonthName(month: number): string {
  return monthNames[month - 1]!.slice(0, 3)
}

export function weekdayName(day: Day): string {
  return weekdayNames[weekdayOf(day)]!
}

/** `Mon 5` */
export function formatWeekdayDay(day: Day): string {
  return `${shortWeekdayNames[weekdayOf(day)]} ${splitDay(day)[2]}`
}

/** `5 Jan` */
export function formatDayMonth(day: Day): string {
  const [, month, date] = splitDay(day)
  return `${date} ${shortMonthName(month)}`
}

/** `Monday 5 January` */
export function formatLongDate(day: Day): string {
  const [, month, date] = splitDay(day)
  return `${weekdayName(day)} ${date} ${monthNames[month - 1]}`
}

/** `Jan 2026` */
export function formatShortMonthYear(day: Day): string {
  const [year, month] = splitDay(day)
  return `${shortMonthName(month)} ${year}`
}

/** `January 2025` */
export function formatMonthYear(day: Day): string {
  const [year, month] = splitDay(day)
  return `${monthNames[month - 1]} ${year}`
}

/** `June`, with its year unless that is the reference day's. */
export function monthWords(day: Day, reference: Day): string {
  return day.slice(0, 4) === reference.slice(0, 4) ? monthNames[splitDay(day)[1] - 1]! : formatMonthYear(day)
}

/** What a short date needs to be told apart: its year, or its weekday while that still means something. */
export function shortDateParts(
  day: Day,
  today: Day = todayLocalDate(),
): { readonly year: boolean; readonly weekday: boolean } {
  const year = splitDay(day)[0] !== splitDay(today)[0]
  return { year, weekday: !year && day >= addDays(today, -31) }
}

/** `Mon 5 Jan`, `5 Jan` or `5 Jan 24` */
export function formatShortDate(day: Day, today: Day = todayLocalDate()): string {
  const parts = shortDateParts(day, today)
  const date = formatDayMonth(day)
  if (parts.year) return `${date} ${day.slice(2, 4)}`
  return parts.weekday ? `${shortWeekdayNames[weekdayOf(day)]} ${date}` : date
}

/** `today`, `tomorrow`, `yesterday` or the weekday, within six days either way. */
export function nearDayWord(day: Day, today: Day = todayLocalDate()): string | undefined {
  const distance = daysBetween(today, day)
  const word = { '0': 'today', '1': 'tomorrow', '-1': 'yesterday' }[String(distance)]
  return word ?? (Math.abs(distance) <= 6 ? weekdayName(day) : undefined)
}

export function formatRelativeDay(day: Day, today: Day = todayLocalDate()): string {
  const near = nearDayWord(day, today)
  if (near) return near
  return shortDateParts(day, today).year ? `${formatLongDate(day)} ${day.slice(0, 4)}` : formatLongDate(day)
}

/** As `formatRelativeDay`, ready for a sentence: `today`, `on Friday`. */
export function formatOnDay(day: Day, today: Day = todayLocalDate()): string {
  const words = formatRelativeDay(day, today)
  return Math.abs(daysBetween(today, day)) <= 1 ? words : `on ${words}`
}

export function formatRelativeShortDate(day: Day, today: Day = todayLocalDate()): string {
  return nearDayWord(day, today) ?? formatShortDate(day, today)
}

/** `Mon 5 – Sun 11 Jan` */
export function formatDateRange(from: Day, to: Day, today: Day = todayLocalDate()): string {
  if (from === to) return formatShortDate(from, today)
  const sameMonth = from.slice(0, 7) === to.slice(0, 7)
  const withinMonth = shortDateParts(from, today).weekday ? formatWeekdayDay(from) : String(splitDay(from)[2])
  return `${sameMonth ? withinMonth : formatShortDate(from, today)} – ${formatShortDate(to, today)}`
}

/** `This week`, `Next week` or `Week of 5 Jan`, for its Monday. */
export function weekTitle(monday: Day, today: Day = todayLocalDate()): string {
  const distance = daysBetween(mondayOf(today), monday) / 7
  const word = { '0': 'This week', '1': 'Next week', '-1': 'Last week' }[String(distance)]
  return word ?? `Week of ${formatShortDate(monday, today)}`
}

/** The first day of the month that lies so many months from the day's own. */
export function addMonths(day: Day, months: number): Day {
  const [year, month] = splitDay(day)
  const count = year * 12 + month - 1 + months
  return `${String(Math.floor(count / 12)).padStart(4, '0')}-${String((count % 12) + 1).padStart(2, '0')}-01`
}

/** The whole weeks that a view of the day's month shows. */
export function monthGridRange(day: Day): { readonly from: Day; readonly to: Day } {
  const first = addMonths(day, 0)
  return { from: mondayOf(first), to: addDays(mondayOf(addDays(addMonths(day, 1), -1)), 6) }
}
