import { formatRelativeDay, formatShortDate, weekdayNames } from '#core/base/day-words.ts'
import { addDays, type Day, weekdayOf } from '#core/base/days.ts'
import type { RideHistoryEntry } from '#core/contract/records/ride-views.ts'
import { rhythmThresholds, weekQuestionTimings } from '#core/schedule/rhythm/rhythm-thresholds.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import { formatShortDuration } from '#core/words/durations.ts'
import { proposalActionWords, proposalEvidence, proposalQuestion } from '#core/words/week-proposals.ts'
import { studies } from '../../../../parts/why/studies.ts'
import type { WhyModel } from '../../../../parts/why/why-model.ts'

type RiddenRide = Pick<RideHistoryEntry, 'localDate' | 'startedAt' | 'durationSeconds' | 'workoutName'>

const { recentDays, minRideSeconds, dayMinRides, proposeAt, leanFrom } = rhythmThresholds
const { keepSilenceDays } = weekQuestionTimings
const wholePercent = (share: number) => `${Math.round(share * 100)}%`
/** `a 60%`, `an 80%` */
const onePercent = (share: number) =>
  `${/^(8|1[18]%)/.test(wholePercent(share)) ? 'an' : 'a'} ${wholePercent(share)}`

/** Why Ormelo proposes to change a day of the rider's usual week. */
export function weekProposalWhy(proposal: WeekQuestion, rides: readonly RiddenRide[], today: Day): WhyModel {
  const { weekday, probability } = proposal
  const words = proposalQuestion(proposal)
  const day = weekdayNames[weekday]!
  const until = formatRelativeDay(addDays(today, keepSilenceDays), today)
  const rows = recentRides(rides, weekday, today).map((ride) => [
    formatShortDate(ride.localDate, today),
    ride.workoutName ?? 'A ride',
    formatShortDuration(ride.durationSeconds),
  ])
  return {
    title: words.replace(/\?$/, ''),
    saw: {
      head: ['When', `Your ${day} ride`, 'Length'],
      rows: rows.length > 0 ? rows : [[`Last ${recentDays} days`, `No ${day} rides`, '']],
      fix: `Were these rides unusual for a ${day}? Edit your ${day} schedule to set the time you actually have.`,
      working: `${proposalEvidence(proposal)} Ormelo estimates ${onePercent(probability)} chance that your ${day} schedule has changed.`,
    },
    rule: {
      says: `If your rides regularly differ from your ${day} schedule, Ormelo asks whether your availability has changed. The check uses the last ${recentDays} days and needs at least ${dayMinRides} rides on that weekday.`,
      more: `Ormelo asks when the estimated chance of a change reaches ${wholePercent(proposeAt)}. At ${wholePercent(leanFrom)}, Ormelo shows a possible change without asking yet. These thresholds are Ormelo’s choice. The study supports letting you correct a suggestion.`,
      studies: [studies.algorithmAversion],
    },
    suggests: `${words} Nothing changes until you answer.`,
    learns: `${proposalActionWords(proposal)}: your ${day} schedule changes from now on. Edit ${day}: you choose how long you have, and Ormelo won’t ask about ${day}s for ${keepSilenceDays} days. Keep my week: your ${day} stays as it is, and Ormelo won’t ask about ${day}s until ${until}. Ormelo saves your answer with your decisions.`,
    tryIt: {
      about: `other ${day}s, the same rule`,
      scenarios: [
        {
          if: `If you had only ${dayMinRides - 1} ${day} rides to compare`,
          then: `Ormelo would wait until you had ridden on ${dayMinRides} ${day}s before suggesting a change.`,
        },
        {
          if: 'If you pressed Keep my week today',
          then: `Ormelo wouldn’t ask about ${day}s until ${until}, whatever you ride.`,
        },
        {
          if: `If you edited ${day} yourself`,
          then: `Ormelo would keep what you chose and wouldn’t ask about ${day}s for ${keepSilenceDays} days.`,
        },
      ],
    },
  }
}

function recentRides(rides: readonly RiddenRide[], weekday: number, today: Day): RiddenRide[] {
  const from = addDays(today, -recentDays)
  return rides
    .filter(
      ({ localDate, durationSeconds }) =>
        localDate >= from &&
        localDate <= today &&
        weekdayOf(localDate) === weekday &&
        durationSeconds >= minRideSeconds,
    )
    .sort((a, b) => Date.parse(b.startedAt) - Date.parse(a.startedAt))
}
