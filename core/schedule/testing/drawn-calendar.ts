import { addDays, type Day } from '../../base/days.ts'
import type { ScheduledWorkout } from '../../contract/records/calendar-records.ts'
import type { Ride } from '../../contract/records/ride-records.ts'
import type { CalendarWeekDay } from '../../contract/records/schedule-views.ts'
import { zoneIdOf } from '../../workouts/catalog-zones.ts'
import type { PlannedWish } from '../planned-wish.ts'

/** A Wednesday. */
export const drawnToday = '2026-10-07'

const plannedRides = {
  e: { name: 'Easy', zone: 'Endurance', effort: 65 },
  t: { name: 'Tempo', zone: 'Tempo', effort: 80 },
  h: { name: 'Threshold', zone: 'Threshold', effort: 92 },
  v: { name: 'VO2 max', zone: 'VO2 max', effort: 98 },
  x: { name: 'Ramp test', zone: 'Threshold', effort: 92, test: 'ramp' },
} as const

/**
 * One letter for each day, with `|` before today: a planned ride by its kind, `.` for none, and a capital letter for
 * one that was ridden. `R` is a ride without a plan.
 */
export function drawCalendar(drawing: string, today: Day = drawnToday): CalendarWeekDay[] {
  const letters = [...drawing.replaceAll(' ', '')]
  const first = addDays(today, -letters.indexOf('|'))
  return letters
    .filter((letter) => letter !== '|')
    .map((letter, index) => {
      const date = addDays(first, index)
      const isRidden = letter !== letter.toLowerCase()
      const row = rowOf(letter.toLowerCase(), date, isRidden)
      return {
        date,
        rides: isRidden ? [rideOn(date, row)] : [],
        planned: row ? [row] : [],
        movedFrom: {},
      }
    })
}

/** What rules would do, day by day: `+2 T2 zone 3, 60 min`. */
export function describeWishes(wishes: readonly PlannedWish[], today: Day = drawnToday): string {
  return wishes
    .map(({ row, rule, want }) => {
      const day = Math.round((Date.parse(row.date) - Date.parse(today)) / 86_400_000)
      return `${day < 0 ? day : `+${day}`} ${rule} ${wantWords(want)}`
    })
    .join('; ')
}

function wantWords(want: PlannedWish['want']): string {
  if (want.kind === 'ride') return `zone ${want.zone}, ${want.seconds / 60} min`
  return want.kind === 'scale' ? `${Math.round(want.targetScale * 100)}%` : want.kind
}

function rowOf(letter: string, date: Day, isRidden: boolean): ScheduledWorkout | undefined {
  const ride = Object.entries(plannedRides).find(([key]) => key === letter)?.[1]
  if (!ride) return undefined
  const at = '2026-09-01T00:00:00.000Z'
  return {
    id: `sw_${date}`,
    scheduleId: 'sch_1',
    workoutId: `wo_${letter}`,
    date,
    position: 0,
    status: isRidden ? 'done' : 'planned',
    activity: 'cycling',
    name: ride.name,
    ...('test' in ride ? { test: ride.test } : {}),
    description: '',
    durationSeconds: 3600,
    load: 60,
    effort: ride.effort,
    zoneId: zoneIdOf(ride.zone),
    createdAt: at,
    updatedAt: at,
    ...(isRidden ? { rideId: `ride_${date}` } : {}),
  }
}

function rideOn(date: Day, row: ScheduledWorkout | undefined): Ride {
  const startedAt = `${date}T08:00:00.000Z`
  const metrics = {
    durationSeconds: 3600,
    powerSeconds: 3600,
    avgPowerWatts: 150,
    maxPowerWatts: 200,
    weightedPowerWatts: 160,
    effort: 0.64,
    load: 41,
    kilojoules: 540,
    distanceKm: 30,
    secondsInZone: [0, 3600, 0, 0, 0, 0, 0],
  }
  return {
    id: `ride_${date}`,
    startedAt,
    endedAt: `${date}T09:00:00.000Z`,
    ftpWatts: 250,
    endedEarly: false,
    ...(row ? { scheduledWorkoutId: row.id, workoutId: row.workoutId! } : {}),
    metrics,
    createdAt: startedAt,
    updatedAt: startedAt,
  }
}
