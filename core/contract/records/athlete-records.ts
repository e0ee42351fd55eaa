import * as z from 'zod/mini'
import { present } from '../../base/present.ts'
import {
  clockTime,
  entityId,
  flag,
  type Infer,
  instant,
  type Kind,
  map,
  nullable,
  number,
  oneOf,
  optional,
  partialMap,
  readWithLegacy,
  record,
  text,
  weekday,
  whole,
} from './fields.ts'
import { ftpLimits, weightLimits } from './limits.ts'
import { rideSources } from './ride-records.ts'

/** The kinds that older versions gave a riding day; all of them mean `ride` now. */
export const legacySlotKinds: readonly unknown[] = [
  'early_morning',
  'late_morning',
  'midday',
  'afternoon',
  'late_afternoon',
  'evening',
]

export const SlotKind = oneOf(['off', 'ride'])
export type SlotKind = Infer<typeof SlotKind>

export const slotMinutes = [20, 30, 45, 60, 75, 90, 105, 120] as const

/** The rider's usual day of the week. */
export const WeekSlot = record({
  id: entityId,
  weekday,
  kind: readWithLegacy((stored) => (legacySlotKinds.includes(stored) ? 'ride' : stored), SlotKind),
  minutes: optional(z.literal(slotMinutes)),
  eatBefore: optional(oneOf(['nothing', 'quick', 'snack', 'meal'])),
  source: oneOf(['asked', 'learned', 'confirmed']),
  editedAt: optional(instant),
  learnedCount: optional(whole(0)),
  longRide: optional(oneOf(['no', 'sometimes', 'most'])),
  commute: optional(record({ out: optional(clockTime), back: optional(clockTime) })),
  createdAt: instant,
  updatedAt: instant,
})
export type WeekSlot = Infer<typeof WeekSlot>

const ruleKinds = [
  'week.fill',
  'week.longer',
  'week.new_day',
  'week.dropped_day',
  'week.eat_before',
  'week.disagree',
  'week.slot_drift',
  'plan.fit',
  'plan.missed',
  'plan.resolve',
  'plan.felt',
  'plan.swap',
  'plan.kinds',
  'plan.calibration',
  'schedule.day',
  'ftp.proposal',
  'ftp.provisional',
  'max_hr.ramp',
  'max_hr.peak',
  'site_profile',
] as const
export const RuleKind = oneOf(ruleKinds)
export type RuleKind = Infer<typeof RuleKind>

const ruleActions = [
  'switched',
  'kept',
  'swapped',
  'ridden_anyway',
  'moved',
  'answered',
  'shown',
  'expired',
  'always',
  'undone',
  'ask_next_time',
  'kind_on',
  'kind_off',
  'applied',
  'seen',
  'set',
] as const
export const RuleAction = oneOf(ruleActions)
export type RuleAction = Infer<typeof RuleAction>

/** The figures a rule used, by name. */
export const RuleFigures = map(z.union([number(), text(200), flag]), 64)
export type RuleFigures = Infer<typeof RuleFigures>

/** One entry of the log of what was shown and what the rider answered. */
export const RuleEvent = record({
  id: entityId,
  kind: RuleKind,
  weekday: optional(weekday),
  inputs: RuleFigures,
  action: RuleAction,
  at: instant,
  createdAt: instant,
  updatedAt: instant,
})
export type RuleEvent = Infer<typeof RuleEvent>

export const WeekSettings = record({
  preset: optional(oneOf(['everything', 'changed', 'tell_me'])),
  wakeSource: optional(oneOf(['eight_sleep', 'asked'])),
  learnedAt: optional(instant),
})
export type WeekSettings = Infer<typeof WeekSettings>

const onboardingOffers = ['rides', 'week', 'wearable', 'preset', 'trainer'] as const
const runSteps = ['rides', 'fitness', 'goal', 'schedule', 'plan', 'ride'] as const
export const RunStep = oneOf(runSteps)
export type RunStep = Infer<typeof RunStep>

export const firstRunSteps = [
  'open',
  'trainer',
  'check',
  'goal',
  'days',
  'doors',
  'firstRide',
  'afterRide',
  'week',
  'account',
  'strava',
  'ready',
] as const
export const FirstRunStep = oneOf(firstRunSteps)
export type FirstRunStep = Infer<typeof FirstRunStep>

const WeeklyHours = oneOf(['under_1', '1_3', '3_5', 'more'])

/** How far the getting-started screens have gone. */
export const OnboardingState = record({
  seenAt: optional(instant),
  skipped: optional(partialMap(onboardingOffers, instant)),
  hiddenFor: optional(text(200)),
  setupHiddenFor: optional(text(200)),
  baseline: optional(
    record({
      lastRegular: optional(
        oneOf(['this_month', 'one_to_three_months', 'three_to_six_months', 'longer', 'never']),
      ),
      answeredAt: optional(instant),
      path: optional(oneOf(['recent_effort', 'riding_no_history', 'coming_back', 'new_or_inactive'])),
      chosenAt: optional(instant),
    }),
  ),
  runStep: optional(RunStep),
  runEndedAt: optional(instant),
  setAside: optional(partialMap(runSteps, instant)),
  stepsDone: optional(partialMap(runSteps, instant)),
  door: optional(oneOf(['number', 'rides', 'new'])),
  doorAt: optional(instant),
  picksOwnRides: optional(flag),
  rideFirst: optional(flag),
  noControl: optional(flag),
  ergMinutes: optional(flag),
  firstRunStep: optional(FirstRunStep),
  firstRunEndedAt: optional(instant),
  newRider: optional(
    record({
      lastRegular: oneOf(['never', 'years', 'months', 'weeks']),
      hoursThen: optional(WeeklyHours),
      hoursNow: WeeklyHours,
    }),
  ),
  rampTest: optional(oneOf(['today', 'later'])),
  firstRideId: optional(entityId),
  feelAnswer: optional(whole(1, 5)),
  weekSeenAt: optional(instant),
  'seen.historyRead': optional(instant),
  'seen.rideKeeps': optional(instant),
  'seen.strapCheck': optional(instant),
  'seen.provisionalFtp': optional(instant),
  'seen.rampRange': optional(instant),
  'seen.planMeetsWeek': optional(instant),
  'seen.learnedWeek': optional(instant),
  'seen.nightsCount': optional(instant),
})
export type OnboardingState = Infer<typeof OnboardingState>

const ftpWatts = whole(ftpLimits.min, ftpLimits.max)
const weightKg = number(weightLimits.min, weightLimits.max)

/** The numbers last read from a site's profile of the rider. */
export const SiteProfile = record({
  ftpWatts: optional(ftpWatts),
  weightKg: optional(weightKg),
  readAt: instant,
})
export type SiteProfile = Infer<typeof SiteProfile>

export const SiteImports = partialMap(
  rideSources,
  record({ completedAt: optional(instant), profile: optional(SiteProfile) }),
)
export type SiteImports = Infer<typeof SiteImports>

export const WeightUnit = oneOf(['kg', 'lb'])
export const ClockForm = oneOf(['24h', '12h'])

export const AthleteSettings = record({
  ftpWatts,
  ftpSetAt: optional(instant),
  weightKg: optional(weightKg),
  siteImports: optional(SiteImports),
  weightUnit: optional(WeightUnit),
  clock: optional(ClockForm),
  week: optional(WeekSettings),
  onboarding: optional(OnboardingState),
  zone: optional(text(64, 1)),
  updatedAt: instant,
})
export type AthleteSettings = Infer<typeof AthleteSettings>

/** As the server sends it: a choice that this version cannot read is left out, not fatal. */
export const ServerAthlete = z.pipe(
  z.extend(AthleteSettings, {
    siteImports: lenient(SiteImports),
    weightUnit: lenient(WeightUnit),
    clock: lenient(ClockForm),
    week: lenient(WeekSettings),
    onboarding: lenient(OnboardingState),
  }),
  z.transform(present),
)
export type ServerAthlete = Infer<typeof ServerAthlete>

/** A missing field leaves its setting alone; a null weight clears it. */
export const AthleteUpdate = z.partial(
  z.extend(z.omit(AthleteSettings, { updatedAt: true }), { weightKg: nullable(weightKg) }),
)
export type AthleteUpdate = Infer<typeof AthleteUpdate>

/* @__NO_SIDE_EFFECTS__ */
function lenient<K extends Kind>(kind: K) {
  return z.union([z.optional(kind), z.transform(() => undefined)])
}
