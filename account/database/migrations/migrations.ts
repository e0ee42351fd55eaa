import { init } from './01-init.ts'
import { renameTrainingMetrics } from './02-rename-training-metrics.ts'
import { sync } from './03-sync.ts'
import { softReferences } from './04-soft-references.ts'
import { ftpTests } from './05-ftp-tests.ts'
import { wellness } from './06-wellness.ts'
import { wellnessNight } from './07-wellness-night.ts'
import { rideOutdoor } from './08-ride-outdoor.ts'
import { library } from './09-library.ts'
import { rideSource } from './10-ride-source.ts'
import { rideShape } from './11-ride-shape.ts'
import { week } from './12-week.ts'
import { weekSlotKinds } from './13-week-slot-kinds.ts'
import { behaviourEstimate } from './14-behaviour-estimate.ts'
import { weekSlotLongRideShare } from './15-week-slot-long-ride-share.ts'
import { capture } from './16-capture.ts'
import { rideSourceFeedback } from './17-ride-source-feedback.ts'
import { wellnessCorrection } from './18-wellness-correction.ts'
import { rideRaw } from './19-ride-raw.ts'
import { weekSlotRide } from './20-week-slot-ride.ts'
import { rideEstimate } from './21-ride-estimate.ts'
import { deviceCalibratedAt } from './22-device-calibrated-at.ts'
import { rideFiles } from './23-ride-files.ts'
import { rideRiderNumbers } from './24-ride-rider-numbers.ts'
import { rideWork } from './25-ride-work.ts'
import { rideHeartRateHistogram } from './26-ride-heart-rate-histogram.ts'
import { customWorkouts } from './27-custom-workouts.ts'
import { rideTrainerMode } from './28-ride-trainer-mode.ts'
import { rideShapeSeconds } from './29-ride-shape-seconds.ts'
import { ridePowerSpikes } from './30-ride-power-spikes.ts'
import { goalEventHours } from './31-goal-event-hours.ts'
import { planBends } from './32-plan-bends.ts'
import { deviceCoastDown } from './33-device-coast-down.ts'
import { behaviourReadingKey } from './34-behaviour-reading-key.ts'
import { expectedHeartRate } from './35-expected-heart-rate.ts'
import { wellnessRideToBed } from './36-wellness-ride-to-bed.ts'
import { rideNumbersIndex } from './37-ride-numbers-index.ts'
import { workoutListIndex } from './38-workout-list-index.ts'
import { deletedRideSource } from './39-deleted-ride-source.ts'
import { syncDates } from './40-sync-dates.ts'
import { unsentRides } from './41-unsent-rides.ts'
import { ridesOfOneFile } from './42-rides-of-one-file.ts'
import { folderFiles } from './43-folder-files.ts'
import { folderArrivalReason } from './44-folder-arrival-reason.ts'
import { curvesWithPauses } from './45-curves-with-pauses.ts'
import { moreRideNumbers } from './46-more-ride-numbers.ts'
import { peaksAfterWarmUp } from './47-peaks-after-warm-up.ts'
import type { Migration } from './migration.ts'

/** The schema's whole history. A change of the schema is always a new step at the end. */
export const migrations: readonly Migration[] = [
  init,
  renameTrainingMetrics,
  sync,
  softReferences,
  ftpTests,
  wellness,
  wellnessNight,
  rideOutdoor,
  library,
  rideSource,
  rideShape,
  week,
  weekSlotKinds,
  behaviourEstimate,
  weekSlotLongRideShare,
  capture,
  rideSourceFeedback,
  wellnessCorrection,
  rideRaw,
  weekSlotRide,
  rideEstimate,
  deviceCalibratedAt,
  rideFiles,
  rideRiderNumbers,
  rideWork,
  rideHeartRateHistogram,
  customWorkouts,
  rideTrainerMode,
  rideShapeSeconds,
  ridePowerSpikes,
  goalEventHours,
  planBends,
  deviceCoastDown,
  behaviourReadingKey,
  expectedHeartRate,
  wellnessRideToBed,
  rideNumbersIndex,
  workoutListIndex,
  deletedRideSource,
  syncDates,
  unsentRides,
  ridesOfOneFile,
  folderFiles,
  folderArrivalReason,
  curvesWithPauses,
  moreRideNumbers,
  peaksAfterWarmUp,
]
