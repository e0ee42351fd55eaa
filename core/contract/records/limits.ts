export const workoutLimits = {
  steps: 5000,
  /** One from elsewhere with more is no workout: a day, and percent of FTP. */
  seconds: 86_400,
  pct: 1000,
  texts: 5000,
  tags: 100,
  name: 1000,
  description: 20_000,
  message: 2000,
} as const

/** Of a step of any workout. */
export const stepLimits = {
  cadenceRpm: { min: 20, max: 200 },
  /** Percent of maximum heart rate that a heart-rate step holds. */
  heartPct: { min: 40, max: 95 },
  /** Percent of FTP that a heart-rate step is planned at. */
  planPct: { min: 30, max: 105 },
} as const

/** Of a workout the rider makes: seconds, percent of FTP, and the characters of its name. */
export const customWorkoutLimits = {
  minStepSeconds: 5,
  maxTotalSeconds: 9000,
  minPct: 30,
  maxPct: 200,
  name: 35,
} as const

export const rideLimits = {
  /** One a second for 24 hours; no field of a ride names a later second. */
  samples: 86_400,
  samplesPerUpdate: 600,
  rrIntervalsPerUpdate: 2400,
  steps: 5000,
  texts: 5000,
  textLength: 1000,
  idLength: 100,
  devices: 8,
  /** Of a device's name, maker, model and firmware. */
  deviceTextLength: 200,
  rrIntervals: 345_600,
  noteLength: 5000,
  stopReasons: 10,
  /** Of a slice or an interval: a power meter gone wild can say more. */
  watts: 5000,
  /** Of the JSON text of the file a ride was read from; a larger file is not kept with its ride. */
  rawChars: 14_000_000,
} as const

export const shapePointLimit = 240
/** Of the rows that the record of a change keeps. */
export const changedRowLimit = 84
/** Of the text that the window's small form shows. */
export const cueLengthLimit = 500
/** Of each tracker, which is more than a decade. */
export const nightLimit = 5000
/** Of a problem report. */
export const reportNoteLimit = 2000

export const ftpLimits = { min: 50, max: 700 } as const
/** What a rider can set, in beats a minute. */
export const maxHeartRateLimits = { min: 100, max: 230 } as const
export const restingHeartRateLimits = { min: 30, max: 100 } as const
export const weightLimits = { min: 30, max: 250 } as const
