import { wattRangeWords } from '#core/words/watts.ts'
import { studies } from '../../kit/why/studies.ts'
import type { WhyNoteWords } from '../../kit/why/WhyNote.tsx'

/** How far a ramp test may lie from the power that the rider could hold for an hour. */
const testSpread = 0.04

export function oneTestWhy(ftpWatts: number): WhyNoteWords {
  const range = wattRangeWords(
    Math.round(ftpWatts * (1 - testSpread)),
    Math.round(ftpWatts * (1 + testSpread)),
  )
  return {
    title: 'One test, kept as a range',
    what: `Ormelo keeps this test as about ${range}, not as one number: a ramp can land a few percent either side of the power you could hold for an hour.`,
    why: 'Another hard effort in the next six weeks that matches this test narrows the range.',
    rule: {
      says: 'Your FTP is 75% of your best minute, as in most ramp tests. The spread is an estimate from studies of FTP, not a measurement of you.',
      studies: [studies.ftpVersusLactate],
    },
  }
}

export const rideKeepsWhy: WhyNoteWords = {
  title: 'What Ormelo keeps from a ride',
  what: 'Every second of the ride is kept, with power, heart rate and cadence from whatever was connected, and so are your answers.',
  why: 'Your answers show how hard a given power feels to you. You can change them later: open the ride.',
  rule: {
    says: 'Each answer is compared with how hard the ride should feel by its power and length. In your first two weeks, three rides that all feel easier than that, or all harder, may lead to a different FTP suggestion. How hard a ride felt, times its length, has held up well as a measure of training.',
    studies: [studies.sessionRpe, studies.selfReportedMeasures],
  },
}

export const strapCheckWhy: WhyNoteWords = {
  title: 'The strap check',
  what: 'Ormelo checks the beats from your strap on every ride, while you pedal, and tells you when some went missing.',
  rule: {
    says: 'Ormelo looks at 30 seconds at a time. The beats have to cover the time, vary as a heart’s do and stay close to their neighbours. A strap that fails for more than a tenth of the ride after it settled counts as losing contact. This is Ormelo’s call, not a study’s.',
  },
}
