import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { FeltCard } from '#core/schedule/felt/felt-card.ts'
import { feltAnswerWords, rpeWord } from '#core/words/felt.ts'
import { feltQuestion } from '#core/words/felt-question.ts'
import { joinFacts } from '#core/words/phrases.ts'
import type { WhyModel } from '../../why/why-model.ts'
import { feltRuleTexts } from './felt-rule-texts.ts'

const nothing = '–'

/** Explains what the feel of the last rides leads to. */
export function feltWhy(card: FeltCard, today: Day): WhyModel {
  const { question, lead } = feltQuestion(card, today)
  return {
    about: `a suggestion, ${formatShortDate(today, today)}`,
    title: question ?? 'How your rides have felt',
    saw: card.missedOn
      ? {
          head: ['Day', 'Planned', 'Ridden'],
          rows: [[formatShortDate(card.missedOn, today), 'Ramp test', 'No']],
        }
      : ridesSeen(card, today),
    rule: feltRuleTexts[card.kind],
    suggests: question ?? lead,
  }
}

function ridesSeen({ rides }: FeltCard, today: Day): WhyModel['saw'] {
  return {
    head: ['Ride', 'How hard', 'Ormelo expected', 'Also'],
    rows: rides.map((ride) => [
      `${formatShortDate(ride.date, today)}, ${ride.name}`,
      ride.rpe === undefined ? nothing : rpeWord(ride.rpe),
      ride.expected === undefined ? nothing : rpeWord(ride.expected),
      alsoSaid(ride),
    ]),
  }
}

function alsoSaid(ride: FeltCard['rides'][number]): string {
  const { legs, endedWhy, turnedDownWhy } = feltAnswerWords(ride)
  const said = joinFacts(
    legs && `Legs ${legs.toLowerCase()}`,
    endedWhy && `Stopped early: ${endedWhy.toLowerCase()}`,
    turnedDownWhy && `Intensity down: ${turnedDownWhy.toLowerCase()}`,
  )
  return said || nothing
}
