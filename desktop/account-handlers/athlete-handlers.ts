import type { AnchorStore } from '#account/athlete/anchor-store.ts'
import type { BehaviourEstimateReader } from '#account/athlete/behaviour-estimates.ts'
import type { GoalStore } from '#account/athlete/goal-store.ts'
import type { WeekSlotStore } from '#account/athlete/week-slot-store.ts'
import { parseDayInput, requireText } from '#account/input-checks.ts'
import type { NightCorrections } from '#account/nights/night-corrections.ts'
import type { WellnessDayStore } from '#account/nights/wellness-day-store.ts'
import type { BaselineEvidenceReader } from '#account/rides/baseline-evidence.ts'
import type { HeartModelService } from '#account/rides/heart-model-service.ts'
import { parseSteps } from '#account/rides/sample-checks.ts'
import type { ScheduleRows } from '#account/schedule/schedule-store.ts'
import { present } from '#core/base/present.ts'
import type { AthleteCalls } from '#core/contract/account-calls.ts'
import { RuleEvent, WeekSlot } from '#core/contract/records/athlete-records.ts'
import { instant } from '#core/contract/records/fields.ts'
import { Anchor, Goal } from '#core/contract/records/goal-records.ts'
import { type Handlers, parseWith } from './handlers.ts'

export interface AthleteHandlerOptions {
  readonly goals: GoalStore
  readonly week: WeekSlotStore
  readonly estimates: BehaviourEstimateReader
  readonly anchors: AnchorStore
  readonly nights: WellnessDayStore
  readonly corrections: NightCorrections
  readonly evidence: BaselineEvidenceReader
  readonly heartModel: HeartModelService
  readonly scheduleRows: Pick<ScheduleRows, 'getSchedule'>
}

const allNights = 100_000
const judgePattern = /^[a-z0-9:.-]+(@[a-z0-9.]+)?$/i

export function athleteHandlers({
  goals,
  week,
  estimates,
  anchors,
  nights,
  corrections,
  evidence,
  heartModel,
  scheduleRows,
}: AthleteHandlerOptions): Handlers<AthleteCalls> {
  return {
    'goals:list': () => goals.list(),
    'goals:put': (goal) => goals.put(parseWith(Goal, goal, 'Invalid goal')),
    'goals:schedule': async (id) => {
      const schedule = await scheduleRows.getSchedule(requireText(id, 'schedule id'))
      if (!schedule) return undefined
      const { startDate, weekCount, endedAt, endDate } = schedule
      return present({ startDate, weekCount, endedAt, endDate })
    },
    'week:list': () => week.list(),
    'week:put': (slot) => week.put(parseWith(WeekSlot, slot, 'Invalid week slot')),
    'week:remove': (id) => week.remove(requireText(id, 'week slot id')),
    'week:logEvent': (event) => week.logEvent(parseWith(RuleEvent, event, 'Invalid rule event')),
    'week:events': (since) => week.events(parseWith(instant, since, 'Invalid instant')),
    'week:nights': async () => {
      const found = await nights.recent('eight_sleep', allNights)
      return {
        nights: found.flatMap(({ sleepStart, sleepEnd }) =>
          sleepEnd ? present({ sleepStart, sleepEnd }) : [],
        ),
        total: found.length,
      }
    },
    'week:estimate': (question, judge) => {
      if (question !== 'week') throw new Error('Invalid question')
      if (typeof judge !== 'string' || !judgePattern.test(judge)) throw new Error('Invalid judge')
      return estimates.latest(question, judge)
    },
    'anchors:list': () => anchors.list(),
    'anchors:put': (anchor) => anchors.put(parseWith(Anchor, anchor, 'Invalid anchor')),
    'nights:corrections': () => corrections.corrections(),
    'nights:markWrong': (night) => corrections.markWrong(night),
    'nights:countAgain': (provider, day) => corrections.countAgain(provider, day),
    'baseline:evidence': (today) => evidence.read(parseDayInput(today, 'today')),
    'heart:model': () => heartModel.model(),
    'heart:predict': (steps, ftpWatts) => {
      if (typeof ftpWatts !== 'number' || !(ftpWatts > 0 && ftpWatts < Number.POSITIVE_INFINITY)) {
        throw new Error('Invalid FTP')
      }
      return heartModel.predict(parseSteps(steps), ftpWatts)
    },
  }
}
