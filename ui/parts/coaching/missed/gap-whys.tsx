import { formatLongDate, formatRelativeDay, formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { RuleCode } from '#core/schedule/rules.ts'
import { gapAnswers, injuryLevels } from '#core/words/missed/missed-words.ts'
import { countInWords } from '#core/words/numbers.ts'
import type { WhyModel } from '../../why/why-model.ts'
import { AnswerOutcomes } from '../why/AnswerOutcomes.tsx'
import { ruleOf } from '../why/rule-of.ts'
import { daysSinceLastRide, todayCell } from './missed-suggestion-why.ts'

interface GapQuestionFacts {
  readonly days: number
  readonly today: Day
  readonly offSickFrom: Day
  /** The rider lets Ormelo make rides easier without asking. */
  readonly easierOn: boolean
  readonly event?: Day | undefined
}

/** Explains why Ormelo asks what kept the rider off the bike. */
export function gapQuestionWhy({ days, today, offSickFrom, easierOn, event }: GapQuestionFacts): WhyModel {
  const answers = [
    {
      answer: gapAnswers.busy,
      does: easierOn
        ? 'Your first rides back get easier. You can undo each one.'
        : 'Ormelo suggests easier rides for your first days back, and you choose.',
    },
    {
      answer: gapAnswers.still_sick,
      does: `No rides from ${formatRelativeDay(offSickFrom, today)} until you’re better, and the rides you missed wait for you. When you’re back, you start with easy rides.`,
    },
    {
      answer: gapAnswers.better,
      does: easierOn
        ? 'Your first rides back are easy, gentler than after being busy. You can undo each one.'
        : 'Ormelo suggests easy rides for your first days back, gentler than after being busy, and you choose.',
    },
    { answer: 'Something else', does: 'Tired, injured or away.' },
    { answer: 'Ride as planned', does: 'Today’s ride, as planned.' },
  ]
  return {
    ...askingWhy(today, daysSinceLastRide(days), 'L4'),
    suggests: (
      <AnswerOutcomes
        lead={`You haven’t ridden for ${countInWords(days, 'day', 'days')}, and what your next rides should be depends on why.`}
        answers={answers}
        end={
          event &&
          `Your event on ${formatLongDate(event)} stays where it is. If time off sick pushes your plan past it, Ormelo asks before dropping any training weeks.`
        }
      />
    ),
  }
}

/** Explains why Ormelo asks what an injured rider can ride. */
export function injuryQuestionWhy(today: Day): WhyModel {
  const answers = [
    {
      answer: injuryLevels.not_riding,
      does: 'No rides until you tell Ormelo you can ride. Your plan picks up where you left off.',
    },
    {
      answer: injuryLevels.easy_only,
      does: 'Every hard ride becomes an easy ride of the same length until you say you’re cleared.',
    },
    {
      answer: injuryLevels.anything,
      does: 'Your first few rides back are easier, then your plan carries on.',
    },
  ]
  return {
    ...askingWhy(today, 'You said you’re injured', 'J2'),
    suggests: <AnswerOutcomes answers={answers} />,
  }
}

function askingWhy(today: Day, saw: string, rule: RuleCode): WhyModel {
  return {
    about: `a question, ${formatShortDate(today, today)}`,
    title: 'Why does Ormelo ask?',
    saw: { head: ['When', 'What Ormelo saw'], rows: [[todayCell(today), saw]] },
    rule: ruleOf(rule),
  }
}
