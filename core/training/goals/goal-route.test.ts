import { expect, it } from 'vitest'
import { shortWeekdayNames } from '../../base/day-words.ts'
import type { Goal } from '../../contract/records/goal-records.ts'
import { lastDayAround } from '../../schedule/calendar/lay-plan-out.ts'
import { benchmarkDay, proposeGoalRoute } from './goal-route.ts'
import { type GoalRouteInput, isEventBeforePlan, mainPlanStart, planStartMonday } from './goal-route-input.ts'
import { longestRideWeekdays, pickPlanForCategory, type RoutablePlan } from './plan-picking.ts'

const now = '2026-03-01T00:00:00.000Z'
const goal: Goal = {
  id: 'gol_1',
  kind: 'event',
  eventKind: 'fondo',
  targetDurations: [7200],
  priority: 'A',
  endCondition: 'date',
  createdAt: now,
  updatedAt: now,
}
const plan = (categoryKey: string, weekCount: number, more: Partial<RoutablePlan> = {}): RoutablePlan => ({
  id: `pln_${categoryKey}`,
  name: categoryKey,
  categoryKey,
  volume: 'low',
  masters: false,
  weekCount,
  hoursPerWeek: 4,
  daysPerWeek: 3,
  planDays: [1, 3, 5],
  ...more,
})
const input: GoalRouteInput = {
  goal,
  earliestStart: '2026-03-02',
  hoursPerWeek: 4,
  rideDays: [1, 3, 5, 6].map((weekday) => ({ weekday, minutes: weekday === 5 ? 90 : 60 })),
  takeLead: false,
  plans: [
    plan('specialty/durability', 8),
    plan('base/base', 12),
    plan('build/sustained', 8),
    plan('specialty/sharp', 4),
    plan('base/getting-started', 1),
  ],
}
const routeTo = (date: string, more: Partial<GoalRouteInput> = {}) =>
  proposeGoalRoute({ ...input, ...more, goal: { ...goal, date } })
const blocksOf = (route: ReturnType<typeof routeTo>) =>
  route.plans.map((each) => `${each.role} ${each.weeks} ${each.startDate}`)

it('the goal plan ends in the event’s week, and other plans fill the time before', () => {
  const far = routeTo('2026-09-12')
  expect(blocksOf(far)).toEqual(['base 12 2026-03-02', 'build 8 2026-05-25', 'goal 8 2026-07-20'])
  expect(far).toMatchObject({
    weeksToEvent: 28,
    endDate: '2026-09-13',
    benchmarkDate: '2026-03-05',
    notes: [],
  })
  expect(far.plans[0]).toMatchObject({ cutShort: false, weekdays: [1, 3, 5] })

  const farther = routeTo('2026-12-12')
  expect(farther.plans.map((each) => each.weeks)).toEqual([12, 8, 4, 4, 4, 8])
  expect(farther).toMatchObject({
    open: { startDate: '2026-03-02', endDate: '2026-03-08' },
    notes: [{ code: 'long_horizon', weeks: 40 }],
  })
  const near = routeTo('2026-05-30')
  expect(blocksOf(near)).toEqual(['build 5 2026-03-02', 'goal 8 2026-04-06'])
  expect(near.plans[0]?.cutShort).toBe(true)
})

it('an event soon leaves no week free, or no taper', () => {
  const late = { earliestStart: '2026-03-04' }
  expect(routeTo('2026-04-24', late).plans).toMatchObject([
    { categoryKey: 'specialty/durability', startDate: '2026-03-04', endDate: '2026-04-28' },
  ])
  const short = routeTo('2026-04-21', late)
  expect(short.plans).toMatchObject([
    { role: 'goal', categoryKey: 'specialty/sharp', startDate: '2026-03-04' },
  ])
  expect(short).toMatchObject({
    weeksToEvent: 8,
    notes: [{ code: 'short' }, { code: 'no_taper', eventDate: '2026-04-21' }],
  })
  // nothing of it is ridden after the event's week
  expect(routeTo('2026-03-20').plans).toMatchObject([{ weeks: 3, endDate: '2026-03-22', cutShort: true }])
  // one free week is no plan of its own, but a rider's first week must not stay empty
  expect(blocksOf(routeTo('2026-05-02'))).toEqual(['goal 8 2026-03-09'])
  const firstWeek = { today: '2026-03-04' }
  expect(blocksOf(routeTo('2026-05-02', { firstWeek }))).toEqual(['hold 1 2026-03-02', 'goal 8 2026-03-09'])
})

it('a first week starts at its Monday and counts from today', () => {
  const firstWeek = { today: '2026-03-05' }
  const route = proposeGoalRoute({ ...input, goal: { ...goal, kind: 'fitness' }, firstWeek })
  expect(route.plans).toMatchObject([
    { categoryKey: 'base/base', startDate: '2026-03-02', from: '2026-03-05' },
  ])
  expect(route.benchmarkDate).toBe('2026-03-05')
  expect(route.reviews).toEqual(['2026-04-13', '2026-05-25'])
  expect(proposeGoalRoute({ ...input, firstWeek: { today: '2026-03-06' } }).plans[0]?.startDate).toBe(
    '2026-03-09',
  )
  expect(['2026-03-02', '2026-03-05', '2026-03-06', '2026-03-08'].map(planStartMonday)).toEqual([
    '2026-03-02',
    '2026-03-02',
    '2026-03-09',
    '2026-03-09',
  ])
  // an event at the end of the week
  const event = { kind: 'event', date: '2026-03-08' } as const
  expect(['2026-03-05', '2026-03-06'].map((day) => isEventBeforePlan(event, day))).toEqual([false, true])
  const earlyDays = { rideDays: [0, 1, 2].map((weekday) => ({ weekday, minutes: 60 })), firstWeek }
  const lead = { lead: { kind: 'warm_up' }, takeLead: true } as const
  const nextWeek = proposeGoalRoute({ ...input, ...earlyDays, ...lead })
  expect([nextWeek.recommendation, nextWeek.plans[0]]).toMatchObject([
    { startDate: '2026-03-09' },
    { startDate: '2026-03-16' },
  ])
  expect(nextWeek.recommendation).not.toHaveProperty('from')
  expect(mainPlanStart({ ...input, firstWeek }, true)).toBe('2026-03-09')
  expect(mainPlanStart({ ...input, earliestStart: '2026-03-04' }, true)).toBe('2026-03-16')
})

it('rides to warm up come before the plan and move its first test', () => {
  const lead = { kind: 'warm_up' } as const
  const fitness = { ...input, goal: { ...goal, kind: 'fitness' as const }, lead }
  const taken = proposeGoalRoute({ ...fitness, takeLead: true })
  expect(taken.recommendation).toMatchObject({
    because: 'new',
    categoryKey: 'base/getting-started',
    startDate: '2026-03-02',
    endDate: '2026-03-08',
    taken: true,
  })
  expect([taken.plans[0]?.startDate, taken.benchmarkDate]).toEqual(['2026-03-09', '2026-03-10'])
  expect(proposeGoalRoute(fitness).benchmarkDate).toBe('2026-03-10')
  const comeback = { ...input, goal: { ...goal, kind: 'comeback' as const } }
  const back = proposeGoalRoute(comeback)
  expect(back.recommendation).toMatchObject({ kind: 're_entry', because: 'break', taken: false })
  expect(back.recommendation).not.toHaveProperty('plan')
  // three weeks of easy rides, however many of them are a plan of their own
  expect([back, proposeGoalRoute({ ...comeback, takeLead: true })].map((each) => each.benchmarkDate)).toEqual(
    ['2026-03-24', '2026-03-24'],
  )
  expect([benchmarkDay('2026-03-04', [0], undefined), benchmarkDay('2026-03-04', [], 'main-start')]).toEqual([
    '2026-03-09',
    undefined,
  ])
})

it('other goals take one plan, by their number or the last phase', () => {
  const categoryOf = (more: Partial<Goal>, lastPhase?: GoalRouteInput['lastPhase']) =>
    proposeGoalRoute({ ...input, goal: { ...goal, ...more }, lastPhase }).plans.map(
      (each) => each.categoryKey,
    )
  expect(
    [
      categoryOf({ kind: 'number', metric: 'ftp', targetDurations: [60] }),
      categoryOf({ kind: 'number', metric: 'power', targetDurations: [600] }),
      categoryOf({ kind: 'number', metric: 'power', targetDurations: [] }),
      categoryOf({ kind: 'number', metric: 'power', targetDurations: [119] }),
      categoryOf({ kind: 'capability' }, 'base'),
      categoryOf({ kind: 'yearly_hours' }, 'build'),
      categoryOf({ kind: 'fitness' }, 'specialty'),
    ].flat(),
  ).toEqual([
    'build/sustained',
    'build/sustained',
    'build/general',
    'build/short',
    'build/general',
    'specialty/sharp',
    'base/base',
  ])
})

it('the largest plan that fits is picked, and what does not fit is told', () => {
  const plans = [
    plan('a', 8, { id: 'high', volume: 'high', hoursPerWeek: 8, daysPerWeek: 5 }),
    plan('a', 8, { id: 'low', hoursPerWeek: 3 }),
    plan('a', 8, { id: 'mid', volume: 'mid', hoursPerWeek: 4.5, daysPerWeek: 4 }),
    plan('a', 8, { id: 'masters', masters: true, hoursPerWeek: 1 }),
  ]
  const cases: [number, number, string, string[]][] = [
    [4, 5, 'low', []],
    [4.1, 5, 'mid', []],
    [2, 5, 'low', ['over_hours']],
    [9, 5, 'high', []],
    [9, 4, 'mid', []],
    [9, 2, 'low', ['too_few_days']],
    [9, 0, 'high', []],
  ]
  for (const [hours, days, id, codes] of cases) {
    const picked = pickPlanForCategory(plans, 'a', hours, days)
    expect([picked.plan?.id, picked.notes.map((note) => note.code)], `${hours} h, ${days} days`).toEqual([
      id,
      codes,
    ])
  }
  expect(pickPlanForCategory(plans.slice(1), 'a', 9, 5).notes).toEqual([
    { code: 'volume_missing', categoryKey: 'a', wanted: 'high', proposed: 'mid' },
  ])
  // nothing is too much for hours that nobody knows
  expect(pickPlanForCategory(plans.slice(0, 1), 'a', undefined, 5).notes).toEqual([])
  const missing = routeTo('2026-12-12', { plans: [] })
  expect(missing.notes.filter((note) => note.code === 'no_plan').length).toBe(4)
  expect(missing.plans.every((each) => each.weeks === 8 || each.cutShort)).toBe(true)
})

it('rides on the longest days, with the most even rest between those of one length', () => {
  const cases: [minutes: number[], count: number, weekdays: string][] = [
    [[60, 60, 60, 60, 60, 60, 60], 2, 'Mon Thu'],
    [[30, 30, 30, 30, 30, 30, 30], 3, 'Mon Wed Fri'],
    [[30, 30, 30, 30, 30, 30, 30], 4, 'Mon Tue Thu Sat'],
    // two days of rest, each after two or three rides
    [[30, 30, 30, 30, 30, 30, 30], 5, 'Mon Tue Wed Fri Sat'],
    [[60, 60, 60, 60, 60, 90, 90], 3, 'Wed Sat Sun'],
    [[60, 60, 60, 60, 0, 0, 0], 3, 'Mon Wed Thu'],
    [[0, 45, 60, 45, 60, 0, 0], 3, 'Tue Wed Fri'],
    [[0, 60, 0, 60, 0, 0, 0], 3, 'Tue Thu'],
    [[60, 60, 60, 60, 60, 60, 60], 0, ''],
  ]
  for (const [lengths, count, weekdays] of cases) {
    const rideDays = lengths.flatMap((minutes, weekday) => (minutes ? { weekday, minutes } : []))
    const picked = longestRideWeekdays(rideDays, count).map((weekday) => shortWeekdayNames[weekday])
    expect(picked.join(' '), `${count} of ${lengths}`).toBe(weekdays)
  }
})

it.each([
  [
    'two weeks off',
    '2026-09-12',
    ['2026-07-06', '2026-07-19'],
    'base 12 2026-03-02, build 6 2026-05-25, goal 8 2026-07-20, 2026-09-13',
  ],
  [
    'a day off costs no week',
    '2026-09-12',
    ['2026-08-06', '2026-08-06'],
    'base 12 2026-03-02, build 8 2026-05-25, goal 8 2026-07-20, 2026-09-13',
  ],
  [
    'the plan is to begin in them',
    '2026-05-30',
    ['2026-03-02', '2026-03-15'],
    'build 3 2026-03-16, goal 8 2026-04-06, 2026-05-31',
  ],
  ['no time for the goal plan', '2026-04-25', ['2026-03-16', '2026-03-29'], 'goal 4 2026-03-02, 2026-04-12'],
])('the goal plan ends in the event’s week around days off: %s', (_, event, [start, end], blocks) => {
  const daysOff = { id: 'brk_1', name: '', start: start!, end: end!, mode: 'shift' as const }
  const lastDayOf = lastDayAround([{ ...daysOff, createdAt: now, updatedAt: now }])
  const route = routeTo(event, { lastDayOf })
  expect([...blocksOf(route), route.endDate].join(', ')).toBe(blocks)
})
