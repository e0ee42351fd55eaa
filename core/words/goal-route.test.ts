/*
 * Checks the sentence that proposes a route of plans towards a goal, and the note on a plan that
 * asks for more hours than the rider has. Small builders fill in complete plans, parts and routes,
 * so each case spells out just what it is about. `today` is the last day of the year, which puts
 * the dates that follow in a new year.
 */
import { expect, it } from 'vitest'
import type { GoalInput } from '../training/goals/goal-input.ts'
import type { GoalRoute, RoutePlan } from '../training/goals/goal-route.ts'
import { planProposalText } from './goal-route.ts'
import { planFitNote } from './plan-fit-note.ts'

const today = '2026-12-31'
const plan = (name: string, hoursPerWeek: number) => ({
  ...({ id: name, name, categoryKey: 'base/base', volume: 'low', masters: false } as const),
  ...{ weekCount: 8, hoursPerWeek, daysPerWeek: 3, planDays: [1, 3, 5] },
})
/**
 * The weekdays are out of order on purpose: the text still has to read `Tue, Thu and Sat`, with 1
 * standing for Tuesday. `endDate` merely repeats the start, so no expectation should lean on it.
 */
const part = (startDate: string, weeks: number, more: Partial<RoutePlan> = {}): RoutePlan => ({
  ...{ role: 'base', categoryKey: 'base/base', startDate, endDate: startDate, weeks, cutShort: false },
  ...{ weekdays: [5, 1, 3] },
  ...more,
})
const route = (plans: readonly RoutePlan[], more: Partial<GoalRoute> = {}): GoalRoute => ({
  ...{ kind: 'event', plans, reviews: [], volume: 'low', riderHours: 5, notes: [] },
  ...more,
})
/**
 * The proposal comes as phrases, some plain text and some naming a plan. Underscores mark the
 * latter, so the expected text also shows which parts are plan names.
 */
const say = (given: GoalRoute, goal: GoalInput) =>
  planProposalText(given, goal, today)
    .map((phrase) => (typeof phrase === 'string' ? phrase : `_${phrase.plan}_`))
    .join('')

it('says in one sentence why the plans lead to the goal, when they begin and what they ask for', () => {
  const crit: GoalInput = { kind: 'event', eventKind: 'crit', date: '2027-04-04' }
  // The two `Sharp` parts follow on from each other and are told as one stretch of 2 weeks. `Base
  // - Low Volume` appears as just `Base`.
  const plans = [
    part('2027-01-04', 6, { plan: plan('Base - Low Volume', 5.5) }),
    part('2027-02-15', 1, { role: 'hold', plan: plan('Sharp', 3) }),
    part('2027-02-22', 1, { role: 'hold', plan: plan('Sharp', 3) }),
    part('2027-03-01', 5, { role: 'goal', plan: plan('Racing', 4) }),
  ]
  // 4 April is 94 days off, told as 13 full weeks. 5.5 hours reads `5 h 30` and passes for close
  // to the rider's 5.
  expect(say(route(plans, { benchmarkDate: '2027-01-07' }), crit)).toBe(
    'For your crit on Sunday 4 April 2027, 13 weeks away. _Base_ from Monday, 6 weeks, about 5 h 30 a week on Tue, Thu and Sat, which is close to your 5 h; ' +
      'then _Sharp_ from Monday 15 February 2027, 2 weeks keeping you sharp; ' +
      'then _Racing_ from Monday 1 March 2027, 5 weeks to the week of your crit. Ramp test on Thursday 7 January 2027.',
  )
})

it('leaves out what the library has no plan for, and tells of the easy rides that come first', () => {
  const lead = {
    ...({ kind: 're_entry', because: 'break', reason: '', categoryKey: 'base/coming-back' } as const),
    ...{ plan: plan('Coming back', 2), weekdays: [1], taken: true },
    ...{ startDate: '2027-01-01', endDate: '2027-01-10' },
  }
  // The first part has no plan and so goes unmentioned; the sentence passes straight from the easy
  // rides to `Build`.
  const plans = [part('2027-01-11', 8), part('2027-03-08', 8, { plan: plan('Build', 6) })]
  expect(say(route(plans, { recommendation: lead }), { kind: 'comeback' })).toBe(
    'Back from a break. _Coming back_ from tomorrow, a week to ease back in; then _Build_ from Monday 8 March 2027, 8 weeks.',
  )
  // Decimal hours come out as hours and minutes: 3.4 hours is 204 minutes, or `3 h 24`.
  expect(
    planFitNote({ code: 'over_hours', categoryKey: 'base/base', planHours: 3.4, riderHours: 1.5 }),
  ).toContain('about 3 h 24 a week, more than your 1 h 30.')
})
