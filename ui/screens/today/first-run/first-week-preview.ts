import { addDays, type Day } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import { formatRideMinutes } from '#core/words/durations.ts'
import { zoneName } from '#core/words/zones.ts'
import { trainingZoneById } from '#core/workouts/catalog-zones.ts'
import type { FirstWeekProposal, FirstWeekRide } from '#platform/schedule/first-week.ts'
import type { WeekStripDay } from '../week/week-strip-days.ts'

type Shown = Pick<FirstWeekProposal, 'rides' | 'ridden' | 'end'>

/** The first week as the strip would show it, from today on. */
export function firstWeekStripDays({ rides, ridden, end }: Shown, today: Day): readonly WeekStripDay[] {
  const days: WeekStripDay[] = []
  for (let date = today; date <= end; date = addDays(date, 1)) {
    const planned = rides.find((ride) => ride.date === date)
    const isToday = date === today
    if (isToday && ridden) {
      const { name, minutes, test } = ridden
      const label = test ? 'Ramp test' : zoneName(2)
      const zone = test ? 5 : 2
      const look = { name, title: label, zoneLabel: label, zone, minutes } as const
      days.push({ date, isToday, kind: 'done', ...look, words: `${name}, ridden` })
    } else if (planned) {
      days.push({ date, isToday, kind: 'planned', ...plannedLook(planned) })
    } else {
      days.push({ date, isToday, kind: 'rest', words: 'rest' })
    }
  }
  return days
}

function plannedLook({
  name,
  minutes,
  zoneId,
  rampTest,
}: FirstWeekRide): Omit<WeekStripDay, 'date' | 'isToday' | 'kind'> {
  const words = `${name}, planned, ${formatRideMinutes(minutes)}`
  if (rampTest) {
    return { name: 'Ramp test', title: 'Ramp test', zoneLabel: 'Ramp test', zone: 5, minutes, words }
  }
  const zone = trainingZoneById(zoneId)
  return present({ name, title: zone?.name, zoneLabel: zone?.name, zone: zone?.zone, minutes, words })
}
