import { expect, it } from 'vitest'
import { addDays } from '../../base/days.ts'
import { Goal } from '../../contract/records/goal-records.ts'
import { type GoalEndingContext, type GoalMeasurement, goalEnding } from './goal-ending.ts'
import { checkGoalInput, type GoalInput } from './goal-input.ts'
import { buildGoal, goalTargetDurations, planGoal } from './goal-record.ts'
import { checkOnTheWayGoal, goalYear } from './goal-year.ts'
import { longRideCheck } from './long-ride.ts'

const today = '2026-10-07'
const now = '2026-10-07T10:00:00.000Z'
const inDays = (days: number) => addDays(today, days)
const build = (input: GoalInput, more: Partial<Goal> = {}): Goal => ({
  ...buildGoal(input, { id: 'gol_1', now, today, priority: 'A' }),
  ...more,
})
const number: GoalInput = { kind: 'number', metric: 'ftp', targetValue: 250 }

it('what the rider entered is checked', () => {
  const cases: [GoalInput, string[]][] = [
    [{ kind: 'event', date: inDays(13) }, ['too_soon error']],
    [{ kind: 'event', date: inDays(14) }, ['short warning']],
    [{ kind: 'event', date: inDays(27) }, ['short warning']],
    [{ kind: 'event', date: inDays(28) }, []],
    [{ kind: 'event', date: '2029-10-07' }, []],
    [{ kind: 'event', date: '2206-10-07' }, ['too_far error']],
    [number, []],
    [{ ...number, targetValue: 49 }, ['invalid error']],
    [{ ...number, targetValue: 2001 }, ['invalid error']],
    [{ ...number, durationSeconds: 86_401 }, ['invalid error']],
    [{ ...number, backstopDate: inDays(13) }, ['too_soon error']],
    [{ kind: 'yearly_hours', hours: 2000, year: 2026 }, []],
    [{ kind: 'yearly_hours', hours: 200, year: 2025 }, ['invalid error']],
    [{ kind: 'yearly_hours', hours: 0.5, year: 2026 }, ['invalid error']],
    [{ kind: 'fitness', endWeeks: 105 }, ['invalid error']],
    [{ kind: 'comeback' }, []],
  ]
  for (const [input, issues] of cases) {
    const found = checkGoalInput(input, today).map((issue) => `${issue.code} ${issue.severity}`)
    expect(found, JSON.stringify(input)).toEqual(issues)
  }
})

it('each kind of goal is stored with its end', () => {
  const cases: [GoalInput, Partial<Goal>][] = [
    [
      { kind: 'event', date: inDays(60), name: 'Hills', eventKind: 'crit' },
      { name: 'Hills', date: inDays(60), endCondition: 'date', targetDurations: [300, 60, 15] },
    ],
    [number, { endCondition: 'target_reached', backstopDate: inDays(84), targetDurations: [3600, 1200] }],
    [
      { kind: 'fitness', endWeeks: 6 },
      { endCondition: 'weeks_of_riding', endWeeks: 6 },
    ],
    [{ kind: 'comeback' }, { endCondition: 'benchmark', backstopDate: inDays(42) }],
    [{ kind: 'capability' }, { endCondition: 'weeks_of_riding', endWeeks: 12 }],
    [
      { kind: 'yearly_hours', hours: 200, year: 2027 },
      { targetValue: 200, date: '2027-12-31', endCondition: 'date' },
    ],
  ]
  for (const [input, fields] of cases) {
    const goal = build(input)
    expect(Goal.parse(goal)).toStrictEqual(goal)
    expect(goal).toMatchObject(fields)
  }
  expect(goalTargetDurations({ kind: 'event', date: today, eventHours: '5_7' })).toEqual([7200, 3600, 1200])
  expect(goalTargetDurations({ ...number, metric: 'power' })).toEqual([300])
  const plan = planGoal(
    { name: 'Base', categoryKey: 'build/short', scheduleId: 'sch_1' },
    { id: 'gol_1', now },
  )
  expect(Goal.parse(plan)).toMatchObject({
    priority: 'A',
    endCondition: 'plan_complete',
    targetDurations: [300, 60],
  })
})

it('a goal ends when its condition is met, or at its backstop', () => {
  const measured = (value: number, more: Partial<GoalMeasurement> = {}): GoalMeasurement => ({
    metric: 'ftp',
    value,
    measuredAt: now,
    test: false,
    ...more,
  })
  const later = { measuredAt: '2026-10-07T11:00:00.000Z' }
  const weekly = (count: number) => Array.from({ length: count }, (_, week) => inDays(-7 * week))
  const climb = build({ kind: 'number', metric: 'climb_time', targetValue: 900 })
  const power = build({ kind: 'number', metric: 'power', targetValue: 300 })
  const schedule = { startDate: inDays(-14), lastDay: inDays(-1) }
  const plan = planGoal({ name: 'Base', scheduleId: 'sch_1' }, { id: 'gol_1', now })
  const late = { today: inDays(100) }

  const cases: [string, Goal, Partial<GoalEndingContext>, string | undefined, number?][] = [
    ['on its day', build({ kind: 'event', date: today }), {}, undefined],
    ['the day after', build({ kind: 'event', date: inDays(-1) }), {}, 'date_passed'],
    ['already ended', build({ kind: 'event', date: inDays(-1) }, { endedAt: now }), {}, undefined],
    ['range below the target', build(number), { measurements: [measured(255, { low: 245 })] }, undefined],
    [
      'the oldest that reaches it',
      build(number),
      { measurements: [measured(300, later), measured(258)] },
      'target_reached',
      258,
    ],
    [
      'earlier on the day on which it was set',
      build(number),
      { measurements: [measured(300, { measuredAt: `${today}T09:00:00.000Z` })] },
      undefined,
    ],
    ['874 s are too many', climb, { measurements: [measured(874, { metric: 'climb_time' })] }, undefined],
    [
      '873 s are not',
      climb,
      { measurements: [measured(873, { metric: 'climb_time' })] },
      'target_reached',
      873,
    ],
    [
      'power of another length',
      power,
      { measurements: [measured(400, { metric: 'power', durationSeconds: 1200 })] },
      undefined,
    ],
    [
      'power of its length',
      power,
      { measurements: [measured(400, { metric: 'power', durationSeconds: 300 })] },
      'target_reached',
      400,
    ],
    [
      'the best until the backstop',
      build(number),
      { ...late, measurements: [measured(230), measured(240, later)] },
      'backstop',
      240,
    ],
    ['nothing until the backstop', build(number), late, 'backstop'],
    [
      'rides this week only',
      build({ kind: 'fitness', endWeeks: 1 }),
      { rideDates: [today, inDays(-1)] },
      undefined,
    ],
    [
      'enough weeks',
      build({ kind: 'fitness', endWeeks: 4 }),
      { rideDates: [...weekly(5), inDays(-8)] },
      'weeks_of_riding',
    ],
    [
      'one week short',
      build({ kind: 'fitness', endWeeks: 4 }),
      { rideDates: [...weekly(4), inDays(-8)] },
      undefined,
    ],
    ['no test yet', build({ kind: 'comeback' }), { measurements: [measured(200)] }, undefined],
    [
      'a test in the first easy weeks',
      build({ kind: 'comeback' }),
      { setOn: inDays(-13), measurements: [measured(200, { test: true })] },
      undefined,
    ],
    [
      'a test soon after its plan began',
      build({ kind: 'comeback' }),
      {
        schedule: { startDate: inDays(-10), lastDay: inDays(50) },
        measurements: [measured(200, { test: true })],
      },
      undefined,
    ],
    [
      'a test after them',
      build({ kind: 'comeback' }),
      { setOn: inDays(-14), measurements: [measured(200, { test: true })] },
      'benchmark',
      200,
    ],
    ['the plan is done', plan, { schedule }, 'plan_complete'],
    ['the plan’s last day', plan, { schedule, today: inDays(-1) }, undefined],
    ['the plan was ended', plan, { schedule: { ...schedule, endedAt: now } }, 'plan_stopped'],
    ['the plan is gone', plan, {}, 'plan_stopped'],
    [
      'another plan took its place before it began',
      plan,
      { schedule: { startDate: inDays(5), lastDay: inDays(4), endedAt: now } },
      'plan_stopped',
    ],
  ]
  for (const [name, goal, context, reason, value] of cases) {
    const ending = goalEnding(goal, { today, setOn: inDays(-30), rideDates: [], ...context })
    expect([ending?.reason, ending?.result?.value], name).toEqual([reason, value])
  }
})

it('the newest main goal counts, and others must lie before its end', () => {
  const event = build({ kind: 'event', date: inDays(60) }, { id: 'b' })
  const older = build(number, { id: 'c', createdAt: '2026-09-01T00:00:00.000Z' })
  const onTheWay = build({ kind: 'event', date: inDays(30) }, { id: 'd', priority: 'C' })
  const undated = build({ kind: 'comeback' }, { id: 'e', priority: 'B' })
  const ended = build(number, { id: 'f', endedAt: now })
  expect(goalYear([ended, older, onTheWay, event, undated])).toEqual({
    main: event,
    onTheWay: [undated, onTheWay],
    ended: [ended],
    superseded: [older],
  })
  expect(goalYear([])).toEqual({ onTheWay: [], ended: [], superseded: [] })
  const reached = build(number, { endedAt: now, endedBy: 'condition_met', result: { value: 255 } })
  expect(goalYear([reached, { ...ended, endedAt: '2026-10-01T10:00:00.000Z' }]).reached).toEqual(reached)
  expect(goalYear([reached, event]).reached).toBeUndefined()
  expect(goalYear([{ ...reached, result: { value: 240 } }]).reached).toBeUndefined()

  const options = { trainThrough: false }
  const cases: [Goal | undefined, string, unknown][] = [
    [undefined, inDays(10), { issue: 'no_main' }],
    [event, today, { issue: 'past' }],
    [event, inDays(59), { priority: 'B' }],
    [event, inDays(60), { issue: 'after_main' }],
    [older, inDays(84), { priority: 'B' }],
    [older, inDays(85), { issue: 'after_main' }],
    [build({ kind: 'fitness' }), inDays(900), { priority: 'B' }],
  ]
  for (const [main, date, result] of cases)
    expect(checkOnTheWayGoal(main, date, today, options)).toEqual(result)
  expect(checkOnTheWayGoal(event, inDays(10), today, { trainThrough: true })).toEqual({ priority: 'C' })
  expect([longRideCheck('3_5', 79), longRideCheck('longer', 160).short]).toEqual([
    { short: true, needMinutes: 80, middleHours: 4 },
    false,
  ])
})
