/** When the rides of a weekday are a habit. */
export const rhythmThresholds = {
  /** A shorter ride says nothing about the day. */
  minRideSeconds: 600,
  recentDays: 90,
  /** How many rides on a weekday a question about it needs. */
  dayMinRides: 3,
  /** With fewer dates of the weekday behind the rider, nothing can be said. */
  minDates: 3,
  /** The share of its dates at which a weekday is a riding day, and at which it may become one. */
  proposeAt: 0.6,
  leanFrom: 0.4,
  /** A weekday that was left out this often in a row is no riding day. */
  offAfterDates: 6,
  longRideSeconds: 5400,
  /** How far a ride must run over the time of its day to count as longer. */
  longerBySeconds: 900,
} as const

export const weekQuestionTimings = {
  /** A ride that starts this soon after waking leaves no time for a meal. */
  wakeOffsetMinutes: 45,
  /** A later start has nothing to do with waking up. */
  wakeOffsetSayMinutes: 120,
  wakeOffsetMinNights: 3,
  /** How long nothing is asked after the rider kept their week, or changed a day by hand. */
  keepSilenceDays: 30,
  handEditSilenceDays: 30,
} as const
