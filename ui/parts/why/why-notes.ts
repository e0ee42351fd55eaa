/*
 * Holds the words of short explanatory notes, each with a title, what happens and the rule behind
 * it. Notes that depend on the rider are functions that put given values into the text; the others
 * are constants. Where a rule rests on research it lists entries of studies, and where it is a
 * judgement of Ormelo its text says so and it lists none.
 */
import { formatMinutes } from '#core/words/durations.ts'
import { wattRangeWords } from '#core/words/watts.ts'
import { studies } from './studies.ts'
import type { WhyNoteWords } from './WhyNote.tsx'

export function oneTestWhy(ftpWatts: number): WhyNoteWords {
  // Four percent to either side, each end rounded to a whole watt. The argument is the FTP, not
  // the best minute: a best minute of 340 W gives an FTP of 255 W, and the range runs from 245
  // (244.8) to 265 (265.2).
  const range = wattRangeWords(Math.round(ftpWatts * 0.96), Math.round(ftpWatts * 1.04))
  return {
    title: 'One test, kept as a range',
    what: `Ormelo keeps this test as about ${range}, not as one number: a ramp can land a few percent either side of the power you could hold for an hour.`,
    why: 'Another hard effort in the next six weeks that matches this test narrows the range.',
    rule: {
      says: 'Your FTP is 75% of your best minute, as in most ramp tests. How far the range reaches is an estimate from studies of FTP, not a measurement of you.',
      studies: [studies.ftpVersusLactate],
    },
  }
}

/**
 * The caller has already found that the ride is too long, as nothing is compared here. The name of
 * the ride opens the sentence, and the day gets a plural "s", so it has to be a full singular
 * name: "Tuesday" becomes "Tuesdays".
 */
export function scheduleFitWhy(fit: {
  readonly ride: string
  readonly dayName: string
  readonly dayMinutes: number
}): WhyNoteWords {
  return {
    title: 'The plan meets your schedule',
    what: `${fit.ride} is longer than your ${fit.dayName}s, which have room for ${formatMinutes(fit.dayMinutes)}.`,
    rule: {
      says: 'Ormelo marks a ride that runs longer than the time your schedule has for that day: the time you set for it, or what you usually ride on it. The mark only tells you; it never changes or moves the ride. This is Ormelo’s call, not a study’s.',
    },
  }
}

export const rideKeepsWhy: WhyNoteWords = {
  title: 'What Ormelo keeps from a ride',
  what: 'Every second of your ride is kept: power, heart rate and cadence from whatever was connected, together with your answers.',
  why: 'Your answers show how hard a given power feels to you. To change one later, open the ride.',
  rule: {
    says: 'Ormelo compares each answer with how a ride of that power and length is expected to feel. In your first two weeks, three rides that all feel easier than expected, or all harder, may lead to a different FTP suggestion. How hard a ride felt, times how long it was, has held up as a measure of training.',
    studies: [studies.sessionRpeReview, studies.selfReportedMeasures],
  },
}

/**
 * The 30 seconds and the tenth are plain text, not read from the check, so a change to either
 * there has to be made here by hand.
 */
export const strapCheckWhy: WhyNoteWords = {
  title: 'The strap check',
  what: 'On every ride, while you pedal, Ormelo checks the beats from your strap and tells you when some went missing.',
  rule: {
    says: 'It looks at 30 seconds at a time. The beats have to cover that time, vary the way a heart’s do and stay close to their neighbours. A strap that fails for more than a tenth of the ride after it settled counts as losing contact. This is Ormelo’s call, not a study’s.',
  },
}
