import { isNumber } from '../../base/unknown-values.ts'
import { ActivityBatch } from '../records/activity-records.ts'
import { RuleEvent, WeekSlot } from '../records/athlete-records.ts'
import { instant } from '../records/fields.ts'
import { Anchor, Goal } from '../records/goal-records.ts'
import { RideResponse, RideStart } from '../records/ride-records.ts'
import type { WorkoutStep } from '../records/workout-records.ts'
import { appInputs } from './app-inputs.ts'
import { parseCheckpoint, parseCheckpointUpdate } from './checkpoint-check.ts'
import { integrationInputs } from './integration-inputs.ts'
import { libraryInputs } from './library-inputs.ts'
import { day, flag, id, ofKind, oneOf, passing, text } from './readers.ts'
import { parseRide } from './ride-check.ts'
import { parseCurveRange, parseRideQuery } from './ride-query-inputs.ts'
import { parseSteps } from './sample-checks.ts'
import { scheduleInputs } from './schedule-inputs.ts'

/**
 * What the page may send with a call, by the names that the tables of calls use. The main process reads every
 * argument with its reader, which refuses what is not right; the page takes the types alone.
 */
export const callInputs = {
  ...appInputs,
  ...libraryInputs,
  ...scheduleInputs,
  ...integrationInputs,

  workoutId: id('Invalid workout id'),
  planId: id('Invalid plan id'),
  rideId: id('Invalid ride id'),
  scheduleId: id('Invalid schedule id'),
  scheduledWorkoutId: id('Invalid scheduled workout id'),
  changeId: id('Invalid change id'),
  groupId: id('Invalid group id'),
  weekSlotId: id('Invalid week slot id'),
  nightId: id('Invalid day id'),
  assistantId: id('Invalid assistant id'),

  date: day('Invalid date'),
  startDate: day('Invalid start date'),
  today: day('Invalid today'),
  usualMinutes: passing((value): value is number => isNumber(value) && value > 0, 'Invalid minutes'),
  onlyEasy: flag('Invalid choice'),
  since: ofKind(instant, 'Invalid instant'),

  settingKey: text('Invalid setting key'),
  /** What a setting may hold is for the part that uses it. */
  settingValue: (value: unknown) => value,
  secretKey: text('Invalid secret key'),
  secretValue: passing((value) => typeof value === 'string', 'Invalid secret value'),

  ride: parseRide,
  rideQuery: parseRideQuery,
  rideStart: ofKind(RideStart, 'Invalid ride start'),
  rideResponse: ofKind(RideResponse, 'Invalid answer'),
  spikesRestored: flag('Invalid choice'),
  curveRange: parseCurveRange,
  checkpoint: parseCheckpoint,
  checkpointAddition: parseCheckpointUpdate,
  activityBatch: ofKind(ActivityBatch, 'Invalid events'),

  goal: ofKind(Goal, 'Invalid goal'),
  weekSlot: ofKind(WeekSlot, 'Invalid week slot'),
  ruleEvent: ofKind(RuleEvent, 'Invalid rule event'),
  anchor: ofKind(Anchor, 'Invalid anchor'),
  estimateQuestion: oneOf(['week'], 'Invalid question'),
  /** Its name alone stands for all its versions. */
  judge: passing(isJudge, 'Invalid judge'),
  steps: (value: unknown): readonly WorkoutStep[] => parseSteps(value),
  ftpWatts: passing((value): value is number => isNumber(value) && value > 0, 'Invalid FTP'),
}

type Inputs = typeof callInputs
/** The types of what the page may send. */
export type CallInputs = { readonly [Name in keyof Inputs]: ReturnType<Inputs[Name]> }

function isJudge(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z0-9:.-]+(@[a-z0-9.]+)?$/i.test(value)
}
