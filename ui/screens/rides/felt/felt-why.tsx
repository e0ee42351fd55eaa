/*
 * Builds the explanation of why the app asks how a ride felt, with the rider's own answers in a
 * table above the reasoning. The panel puts the model in a sheet and lists the studies below it.
 */
import type { RideResponse } from '#core/contract/records/ride-records.ts'
import { feltAnswerWords } from '#core/words/felt.ts'
import { studies } from '../../../parts/why/studies.ts'
import type { WhyModel } from '../../../parts/why/why-model.ts'

export const feltStudies = [
  studies.sessionRpe,
  studies.sessionRpeReview,
  studies.selfReportedMeasures,
  studies.ambientTemperature,
  studies.bodyCooling,
]

/**
 * The effort row is left out when that question was not asked, so the table doesn't call it
 * unanswered. Legs and room always have a row.
 */
export function feltWhy(response: RideResponse | undefined, askHowHard: boolean): WhyModel {
  const answers = feltAnswerWords(response)
  // The default steps in only for undefined, which is how an unanswered field arrives from the
  // words.
  const row = (question: string, answer = 'Not answered') => [question, answer]
  return {
    title: 'Why Ormelo asks how it felt',
    number: true,
    saw: {
      label: 'Your answers',
      head: ['Question', 'This ride'],
      rows: [
        ...(askHowHard ? [row('How hard', answers.rpe)] : []),
        row('Legs', answers.legs),
        row('Room', answers.room),
      ],
    },
    rule: {
      says: 'Power says what you did, not what it cost you. The same watts feel different when you are tired, short of sleep or in a hot room, and your own rating is a good measure of that.',
    },
    suggests: (
      <>
        <p>
          <b>How hard.</b> Ormelo compares it with how hard the ride should feel at that power and length.
          While your FTP is a rough estimate, three rides that all feel easier or all harder than expected can
          lead to an FTP suggestion.
        </p>
        <p>
          <b>Legs.</b> They are recorded with the ride, so that you can look back on how you carried your
          training.
        </p>
        <p>
          <b>Room.</b> Heat raises heart rate and makes power harder to hold. Your answer helps to explain an
          unusual ride.
        </p>
      </>
    ),
  }
}
