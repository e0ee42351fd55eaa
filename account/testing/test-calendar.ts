import { addDays, type Day, localMidnightIso } from '#core/base/days.ts'
import type { PlanSchedule, ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Plan } from '#core/contract/records/plan-records.ts'
import { testRide } from '#core/testing/test-ride.ts'
import { buildMainGoal } from '#core/training/goals/goal-record.ts'
import { createGoalStore } from '../athlete/goal-store.ts'
import { createPlanStore } from '../library/plan-store.ts'
import { createWorkoutStore } from '../library/workout-store.ts'
import { createRideStore } from '../rides/ride-store.ts'
import { createCalendarService } from '../schedule/calendar-service.ts'
import { createScheduleService } from '../schedule/schedule-service.ts'
import { createScheduleStore } from '../schedule/schedule-store.ts'
import { openTestDatabase } from './test-database.ts'
import { testWorkout } from './test-workout.ts'

const at = '2026-10-01T00:00:00.000Z'
const rideNames = ['a', 'b', 'c']

/** Four weeks of three rides, `1a` to `4c`; the third week is a recovery week. */
const testPlan: Plan = {
  id: 'pln_1',
  name: 'Sweet spot - Low volume',
  phase: 'base',
  categoryPath: [],
  description: '',
  discipline: 'cycling',
  isPolarized: false,
  isMasters: false,
  weekCount: 4,
  workoutCount: 12,
  runningCount: 0,
  swimmingCount: 0,
  cyclingSeconds: 0,
  cyclingLoad: 0,
  weekLoad: [],
  source: 'seed',
  contentHash: '',
  createdAt: at,
  updatedAt: at,
  weeks: [1, 2, 3, 4].map((number) => ({
    id: `wk_${number}`,
    number,
    name: '',
    isRecovery: number === 3,
    description: '',
    tips: '',
    cyclingSeconds: 0,
    cyclingLoad: 0,
    itemCount: 3,
    items: rideNames.map((name, index) => ({
      id: `pi_${number}${name}`,
      day: index * 2,
      position: 0,
      kind: 'workout',
      openType: 'none',
      activity: 'cycling',
      name: `${number}${name}`,
      description: '',
      isOutside: false,
      durationSeconds: 3600,
      load: 60,
      effort: 80,
      workoutId: 'planned',
    })),
  })),
}

const statusMarks = { planned: '', done: '✓', skipped: '–', removed: '×' } as const

/** An account's calendar on a file of its own, with a clock that stands still until it is moved. */
export async function openTestCalendar(today: Day = '2026-10-05') {
  const db = await openTestDatabase()
  const workouts = createWorkoutStore({ db })
  for (const workout of [testWorkout('planned', 60), testWorkout('short', 30)]) await workouts.upsert(workout)
  const plans = createPlanStore({ db })
  await plans.replace(testPlan)
  await plans.replace({
    ...testPlan,
    id: 'pln_2',
    name: 'Threshold',
    phase: 'build',
    weeks: testPlan.weeks.map((week) => ({
      ...week,
      id: `${week.id}_2`,
      items: week.items.map((item) => ({ ...item, id: `${item.id}_2`, name: item.name.toUpperCase() })),
    })),
  })
  const rides = createRideStore({ db })
  const unreadable: string[] = []
  const store = createScheduleStore({ db, onUnreadable: (id) => unreadable.push(id) })
  let day = today
  const now = () => `${day}T12:00:00.000Z`
  const schedule = createScheduleService({
    store,
    plans,
    workouts,
    followsLibrary: false,
    ridesOn: (date) => rides.byDateRange(localMidnightIso(date), localMidnightIso(addDays(date, 1))),
    riderId: 'usr_1',
    now,
    today: () => day,
  })

  const rowNamed = async (name: string): Promise<ScheduledWorkout> => {
    const [row] = await db.query('SELECT id FROM scheduled_workout WHERE name = ?', [name])
    const found = row && (await store.get(String(row.id)))
    if (!found) throw new Error(`There is no row ${name}.`)
    return found
  }
  const saveRide = (id: string, date: Day) =>
    rides.save(
      testRide({
        id,
        startedAt: `${date}T10:00:00.000Z`,
        endedAt: `${date}T10:01:00.000Z`,
        createdAt: now(),
      }),
    )

  return {
    db,
    store,
    schedule,
    calendar: createCalendarService({ store, rides, today: () => day }),
    unreadable,
    rowNamed,
    saveRide,
    goTo: (date: Day) => {
      day = date
    },
    /** Monday, Wednesday and Saturday from 5 October on, unless another day is given. */
    start: (planId = 'pln_1', startDate: Day = '2026-10-05'): Promise<PlanSchedule> =>
      schedule.start({ planId, startDate, weekdays: [0, 2, 5] }),
    /** Makes an event the rider's goal. */
    trainFor: (date: Day) =>
      schedule.followEvent(() =>
        createGoalStore(db).put(
          buildMainGoal({ kind: 'event', date }, undefined, { id: 'gol_1', now: now(), today: day }),
        ),
      ),
    /** Rides a planned ride, today unless another day is given. */
    async ride(name: string, date = day) {
      await saveRide(`ride_${name}`, date)
      const { id } = await rowNamed(name)
      await store.update(id, { status: 'done', rideId: `ride_${name}`, date }, now())
    },
    /** October's rows with their days: `5 1a ✓, 7 1b`. Days of November count on. */
    async rows(): Promise<string> {
      const rows = await store.rowsBetween('2026-10-01', '2026-12-31')
      return rows
        .map(({ date, name, status }) => {
          const dayNumber = (Date.parse(date) - Date.parse('2026-09-30')) / 86_400_000
          return `${dayNumber} ${name}${statusMarks[status]}`
        })
        .join(', ')
    },
  }
}

export type TestCalendar = Awaited<ReturnType<typeof openTestCalendar>>
