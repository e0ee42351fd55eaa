/** The figures that the rules of the plan go by. */
export const adaptationThresholds = {
  /** After so many days without a ride the rider is asked why. */
  askGapDays: 4,
  /** The first days from which time off counts as a week, three weeks and more than four. */
  weekGapDays: 7,
  fortnightGapDays: 21,
  restartGapDays: 29,
  /** A shorter ride does not end the time off. */
  minRideSeconds: 600,
  /** How many of the first rides back are easy. */
  carefulRides: { carry_on: 1, days: 1, week: 2, fortnight: 3, restart: 3 },
  tiredDays: 14,
  tiredMissedRides: 3,
  injuryDays: 14,
  /** How far ahead a sick or injured rider's plan waits. */
  pauseDays: 60,
  /** After an illness and the careful rides together took so long, the plan may move a week. */
  longIllnessDays: 14,
  /** An illness after which longer rides may come sooner. */
  shortIllnessDays: 7,
  askClearedEveryDays: 7,
  scale: {
    afterTimeOff: 0.95,
    afterIllness: 0.9,
    afterTiredness: 0.95,
    stoppedHardRides: 0.97,
    tooHigh: 0.95,
  },
  /** A workout that stands in for another is at most this much shorter, and never longer. */
  shorterBy: 0.1,
} as const
