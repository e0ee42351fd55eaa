import type { EntityId } from '../../base/ids.ts'
import { isInstant, recordOf } from '../../base/unknown-values.ts'
import { type controllerButtons, deviceRoles } from '../../devices/records.ts'
import { gearingModes, isGearPresetId, shiftStyles } from '../../training/gears.ts'
import { defaultHeldTarget, isHeldTargetSetting } from '../../training/heart/held-heart-target.ts'
import {
  type AthleteSettings,
  ClockForm,
  OnboardingState,
  SiteImports,
  WeekSettings,
  WeightUnit,
} from '../records/athlete-records.ts'
import {
  day,
  flag,
  type Infer,
  instant,
  list,
  nullable,
  number,
  numberAbove,
  oneOf,
  optional,
  partialMap,
  record,
  text,
  whole,
} from '../records/fields.ts'
import { ftpLimits, weightLimits } from '../records/limits.ts'
import { BaselineSource } from '../records/ride-records.ts'
import { accepted, completedBy, entriesOf, setting } from './setting.ts'

export const cadenceFloorLimits = { min: 40, max: 120 } as const
export const ergLeadLimits = { min: 0, max: 3, step: 0.5 } as const
export const ergLagLimits = { count: 15, ms: 8000 } as const
export const highestBaseLevel = 25.5

const percent = whole(0, 100)

export const ButtonAction = oneOf(['shiftUp', 'shiftDown', 'pauseResume', 'skipStep', 'none'])
export type ButtonAction = Infer<typeof ButtonAction>
export type ButtonMap = Readonly<Record<(typeof controllerButtons)[number], ButtonAction>>

const buttonMap: ButtonMap = {
  left: 'none',
  up: 'shiftUp',
  right: 'skipStep',
  down: 'shiftDown',
  a: 'skipStep',
  b: 'shiftDown',
  y: 'pauseResume',
  z: 'none',
  minus: 'shiftDown',
  plus: 'shiftUp',
}

/** How many milliseconds a trainer took to follow its last jumps, oldest first. */
const ErgLagLog = record({
  up: list(number(0, ergLagLimits.ms), ergLagLimits.count),
  down: list(number(0, ergLagLimits.ms), ergLagLimits.count),
})
export type ErgLagLog = Infer<typeof ErgLagLog>

/** The card that shows, since when in milliseconds, and those the rider has closed. */
const TodayCardsPick = record({ shown: list(text()), since: number(), dismissed: list(text()) })
export type TodayCardsPick = Infer<typeof TodayCardsPick>

/** The FTP that rides are set from, with the range it is thought to lie in. */
const StartingPoint = record({
  setFrom: number(),
  low: number(),
  high: number(),
  source: BaselineSource,
  method: text(),
  evidenceCount: optional(whole(0)),
  measuredAt: optional(instant),
})

const StartChange = record({ from: StartingPoint, to: StartingPoint, at: instant })
/** A lower FTP after a first ride that felt hard, and when it was taken or put off. */
export type StartChange = Infer<typeof StartChange>

const EasierOnce = record({ date: day, scale: numberAbove(0, 1) })
export type EasierOnce = Infer<typeof EasierOnce>

/** Everything that the account remembers beside its records. An entry here is all that a new setting needs. */
export const appSettings = {
  theme: setting('ui.theme', oneOf(['light', 'dark', 'system']), 'dark'),
  weekZoom: setting('ui.weekZoom', oneOf(['week', 'month', 'plan']), 'week'),
  firstRunLook: setting('ui.firstRunLook', oneOf(['stage', 'classic'])),
  todayCards: setting('ui.todayCards', TodayCardsPick),
  /** The rider never wants to be asked to sign in again. */
  noSignInPrompt: setting('ui.signInPrompt', flag, false),
  /** A sleep tracker was connected when Ormelo last asked. */
  hasTracker: setting('ui.hasTracker', flag, false),
  /** The rider has nothing to tell of how this ride felt. */
  feltDismissed: (rideId: EntityId) => setting(`ui.feltDismissed.${rideId}`, flag, false),
  /** When the last download ended of which the rider has dismissed the notice. */
  workoutsImportSeen: setting('workouts.importSeen', text()),
  plansImportSeen: setting('plans.importSeen', text()),

  autoPause: setting('ride.autoPause', flag, true),
  /** Rides begin with the introduction to ERG. */
  ergMinutes: setting('ride.ergMinutes', flag, false),
  /** Seconds; null leaves it to what the trainer has shown. */
  ergLead: setting('ride.ergLead', nullable(accepted(isErgLead)), null),
  /** By the trainer's device id. */
  ergLags: setting('ride.ergLag', entriesOf(ErgLagLog), {}),
  heldTarget: setting('ride.heldTarget', accepted(isHeldTargetSetting), defaultHeldTarget),
  cadenceAlert: setting('ride.cadenceAlert', flag, false),
  cadenceFloor: setting('ride.cadenceFloor', whole(cadenceFloorLimits.min, cadenceFloorLimits.max), 85),
  cadenceAudio: setting('ride.cadenceAudio', flag, true),
  cadenceAudioVolume: setting('ride.cadenceAudioVolume', percent, 20),
  stepTones: setting('ride.stepTones', flag, true),
  stepTonesVolume: setting('ride.stepTonesVolume', percent, 60),

  buttonMap: setting('controller.buttonMap', completedBy(ButtonAction, buttonMap), buttonMap),
  gearPreset: setting('gearing.preset', accepted(isGearPresetId), 'mixedTerrain'),
  shiftStyle: setting('gearing.style', oneOf(shiftStyles), 'sequential'),
  gearingMode: setting('gearing.mode', oneOf(gearingModes), 'resistance'),
  /** The trainer's resistance in the gear of ratio 1; its middle level unless set. */
  baseLevel: setting('gearing.baseLevel', number(0, highestBaseLevel)),

  ergRampSeconds: setting('trainer.ergRampSeconds', number(0, 30), 0),
  /** The rider's answer, once there is one. */
  stallRelease: setting('trainer.stallRelease', flag),
  wheelCircumferenceMm: setting('wheel.circumferenceMm', number(1000, 3000), 2105),
  roleChoices: setting('roles.choices', partialMap(deviceRoles, nullable(text())), {}),
  experiencedRider: setting('rider.experienced', flag),

  /** The rides are set from a lower FTP since the first one felt hard. */
  feelChange: setting('firstRun.feelChange', StartChange),
  /** A lower FTP that waits until the trainer is calibrated. */
  feelWaiting: setting('firstRun.feelWaiting', StartChange),
  /** The planned ride of that day is to be made easier. */
  easierOnce: setting('firstRun.easierOnce', EasierOnce),

  /** The time zones that this computer was in, one after another. */
  zoneStays: setting('rider.zoneStays', list(record({ zone: text(64, 1), from: instant })), []),
  /** This account began on this computer. */
  newHere: setting('onboarding.newHere', flag),
  /** The highest heart rate of rides that were stored without one; null for none. */
  foundPeaks: setting('baseline.peaks', entriesOf(nullable(number())), {}),
  /** Rides that began until then were stored with one that may be of a dry strap. */
  oldPeaksUntil: setting('baseline.oldPeaksUntil', instant),
  /** When the rider last went to ask Strava for their archive in the browser. */
  stravaArchiveOpenedAt: setting('strava.archive.openedAt', text()),
  /** When the archive came in that the rider was last told of. */
  stravaArchiveToastedFor: setting('strava.archive.toastedFor', text()),
  /** What became of the look into other applications, for the makers to learn where it fails. */
  localApps: setting('import.local', accepted(isRecord)),
} as const

const moment = accepted(isInstant)

/** The rider's own settings: together they are one record of the sync. */
export const athleteSettings = {
  /** Nothing stands for the application's default. */
  ftpWatts: setting('athlete.ftpWatts', number(ftpLimits.min, ftpLimits.max)),
  ftpSetAt: setting('athlete.ftpSetAt', moment),
  weightKg: setting('athlete.weightKg', number(weightLimits.min, weightLimits.max)),
  weightUnit: setting('athlete.weightUnit', WeightUnit),
  clock: setting('athlete.clock', ClockForm),
  siteImports: setting('athlete.siteImports', SiteImports, {}),
  week: setting('athlete.week', WeekSettings, {}),
  onboarding: setting('athlete.onboarding', OnboardingState, {}),
  zone: setting('athlete.zone', text(64, 1)),
} as const satisfies Readonly<Record<Exclude<keyof AthleteSettings, 'updatedAt'>, { readonly key: string }>>

function isRecord(value: unknown): value is object {
  return recordOf(value) !== undefined
}

function isErgLead(value: unknown): value is number {
  const { min, max, step } = ergLeadLimits
  return typeof value === 'number' && value >= min && value <= max && Number.isInteger(value / step)
}
