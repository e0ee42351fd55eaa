/*
 * Words the question put to a rider about how recent rides felt, its answer buttons, and the line
 * shown once an answer has taken effect. `feltQuestion` looks up a builder by the card's kind,
 * while `feltResultWords` switches on the kind of result. Both read the planned ride from the
 * card's changes through `plannedOf`, so the result must be worded with the card as it stood when
 * the question was asked. Days are told relative to the `today` passed in; no clock is read.
 */
import { formatOnDay, formatRelativeDay } from '../base/day-words.ts'
import type { Day } from '../base/days.ts'
import type { FeltAnswer, FeltCard, FeltChange, FeltKind, FeltResult } from '../schedule/felt/felt-card.ts'
import { briefOf, plannedRideOf } from '../schedule/planned-ride.ts'
import type { RideBrief } from '../schedule/planned-wish.ts'
import { dayOwn, dayOwnFirst } from './changes/change-facts.ts'
import { numberWord } from './numbers.ts'
import { capitalize } from './phrases.ts'
import { insteadKindWord, rideKindWord, rideNickname, withoutThe } from './ride-nicknames.ts'

export interface FeltQuestion {
  /** What Ormelo noticed. */
  readonly lead: string
  /**
   * Absent when there is only something to tell; `answers` is then empty.
   */
  readonly question?: string
  readonly answers: readonly { readonly answer: FeltAnswer; readonly label: string }[]
}

type QuestionOf = (card: FeltCard, today: Day) => FeltQuestion

/**
 * The `Record` over `FeltKind` makes the compiler demand a builder for each kind, so the lookup in
 * `feltQuestion` needs no fallback.
 */
const questions: Readonly<Record<FeltKind, QuestionOf>> = {
  easier: (card, today) => {
    // Only the first change is worded. If the list is empty, the sentence falls back to `Easy
    // today instead of the planned ride?`.
    const [change] = card.changes
    const before = plannedOf(change)
    const planned = before ? rideKindWord(before) : 'the planned ride'
    // The new ride's kind is worded against the old one, so two rides of the same kind can still
    // be told apart. Without a pick or a known planned ride it is simply `easy`.
    const instead = change?.pick && before ? insteadKindWord(change.pick, before) : 'easy'
    const day = change ? formatRelativeDay(change.date, today) : 'today'
    return {
      lead: countLine(card, 'harder'),
      question: `${capitalize(instead)} ${day} instead of ${planned}?`,
      answers: yesNo(`Yes, ${instead}`, `No, ${planned}`),
    }
  },
  ease_off: () => ({
    lead: 'Last week’s easier ride didn’t help: your rides still feel harder than Ormelo expected.',
    question: 'Ride easy for the next seven days?',
    answers: yesNo('Yes, an easy week', 'Keep the plan'),
  }),
  reason: (card) => ({
    lead: countLine(card, 'harder'),
    question: 'Tired, or are the targets too high?',
    answers: [
      { answer: 'tired', label: 'Tired' },
      { answer: 'targets_high', label: 'Targets too high' },
      { answer: 'not_sure', label: 'Not sure' },
    ],
  }),
  // The watts come from the card's proposal. Without one, the lead stands alone with no question
  // and no answers.
  ftp: ({ ftp }) => ({
    lead: 'You said the targets feel too high.',
    ...(ftp
      ? {
          question: `Lower your FTP to ${ftp.proposedWatts} W?`,
          answers: yesNo(`Set ${ftp.proposedWatts} W`, `Keep ${ftp.currentWatts} W`),
        }
      : { answers: [] }),
  }),
  // One kind serves both directions: rides that felt easier hint at a higher FTP, while in the
  // other case lowered targets did not help.
  test: (card, today) => ({
    lead:
      card.direction === 'easier'
        ? `${countLine(card, 'easier')} Your FTP may have gone up.`
        : 'You lowered your targets two weeks ago, and your rides still feel harder than Ormelo expected.',
    question: `Ride a ramp test ${formatOnDay(card.testDate ?? today, today)}?`,
    answers: yesNo('Add the test', 'Not now'),
  }),
  missed_test: (card, today) => ({
    lead: 'The ramp test in your plan hasn’t been ridden yet.',
    question: `Ride a ramp test ${formatOnDay(card.testDate ?? today, today)}?`,
    answers: yesNo('Add the test', 'Not now'),
  }),
  scale: ({ changes: [change] }, today) => {
    const ride = plannedOf(change)
    // A missing change or scale counts as 1. Rounding keeps floating-point remainders out of the
    // text, so 0.97 reads 97%.
    const pct = Math.round((change?.targetScale ?? 1) * 100)
    return {
      lead: 'Twice in two weeks you stopped or turned down a hard ride because it was too much.',
      question: `Ride ${dayOwn(change?.date ?? today, today)} ${ride ? withoutThe(rideNickname(ride)) : 'ride'} at ${pct}% of target power?`,
      answers: yesNo(`Yes, ${pct}%`, 'No, 100%'),
    }
  },
  test_planned: (card, today) => {
    // The leading space belongs to the optional sentence, so the count line ends cleanly when no
    // test date is set.
    const after = card.testDate
      ? ` After your ramp test ${formatOnDay(card.testDate, today)}, you’ll know whether your FTP has moved.`
      : ''
    return { lead: `${countLine(card, 'easier')}${after}`, answers: [] }
  },
}

export function feltQuestion(card: FeltCard, today: Day): FeltQuestion {
  return questions[card.kind](card, today)
}

function yesNo(yes: string, no: string): FeltQuestion['answers'] {
  return [
    { answer: 'yes', label: yes },
    { answer: 'no', label: no },
  ]
}

function countLine(card: FeltCard, direction: 'harder' | 'easier'): string {
  // The order of the pair matters: the count for the direction first, then the number of rides. 3
  // and 4 become `Three of your last four rides`.
  const [count, rides] = [card[direction], card.rides.length].map(numberWord)
  return `${capitalize(count!)} of your last ${rides} rides felt ${direction} than Ormelo expected.`
}

function plannedOf(change: FeltChange | undefined): RideBrief | undefined {
  // The brief stored in `before` wins; otherwise one is built from the calendar row. With neither,
  // the result is undefined, and the callers have a plainer wording for that.
  return change?.before ?? (change?.row && briefOf(plannedRideOf(change.row)))
}

/** What the rider's answer did; nothing when it led to the next question. `card`: as it was asked. */
export function feltResultWords(result: FeltResult, today: Day, card: FeltCard): string | undefined {
  switch (result.kind) {
    case 'kept':
      return 'Nothing changes.'
    case 'easier':
      return easierWords(result.dates, today, card)
    case 'scaled': {
      const [day, ...others] = result.dates
      // Exactly one date names its day. Several dates, and an empty list too, take the two-week
      // wording.
      return day && others.length === 0
        ? `${dayOwnFirst(day, today)} ride is at ${result.pct}% of target power.`
        : `Your hard rides for the next two weeks are at ${result.pct}% of target power.`
    }
    case 'ftp':
      return `Your FTP is now ${result.watts} W.`
    case 'test': {
      const day = formatOnDay(result.date, today)
      // The ride that the test replaces is known only from the card; without it the test is told
      // of as added.
      const planned = plannedOf(card.changes[0])
      return planned
        ? `${capitalize(day)}: a ramp test in place of ${planned.name}.`
        : `Ramp test added ${day}.`
    }
    case 'nothing_near':
      return 'Your next hard ride is more than two days off. Ormelo will ask again before it.'
    case 'asked_ftp':
      return undefined
  }
}

function easierWords(dates: readonly Day[], today: Day, card: FeltCard): string {
  const [day, ...others] = dates
  if (!day) return 'Nothing changes.'
  // More than one date means the easy week, so single rides are no longer named.
  if (others.length > 0) return 'Your rides for the next seven days are easy, an hour at most.'
  // Looked up by date rather than by position, so the words describe the ride that was in fact
  // changed.
  const change = card.changes.find(({ date }) => date === day)
  const planned = plannedOf(change)
  if (!change?.pick || !planned) return `${dayOwnFirst(day, today)} ride is easier.`
  const { pick } = change
  return `${dayOwnFirst(day, today)} ${rideKindWord(planned)} ride is now ${pick.name}, ${insteadKindWord(pick, planned)} for ${pick.minutes} minutes.`
}
