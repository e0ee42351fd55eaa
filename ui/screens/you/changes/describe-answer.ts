import { formatLongDate, formatOnDay, formatRelativeDay, weekdayNames } from '#core/base/day-words.ts'
import { type Day, todayLocalDate } from '#core/base/days.ts'
import type { RuleEvent, RuleKind } from '#core/contract/records/athlete-records.ts'
import { importSourceName } from '#core/words/import-sources.ts'
import { weightWords as weightIn } from '#core/words/measures.ts'
import { missedReasonWords } from '#core/words/missed/missed-reasons.ts'
import type { WeightWords } from './change-log-entry.ts'

interface AnswerWords {
  readonly what: string
  readonly you?: string
  /** In place of the rider’s answer, where they were not asked. */
  readonly by?: string
}

/** An answered question, and what the rider answered. Nothing when there are no words for it. */
export function describeAnswer(
  event: Pick<RuleEvent, 'kind' | 'action' | 'inputs' | 'weekday'>,
  weightWords: WeightWords = (kilograms) => weightIn(kilograms, 'kg'),
  today: Day = todayLocalDate(),
): AnswerWords | undefined {
  const { kind, action, inputs } = event
  const question: Question = {
    action,
    isTaken: action === 'switched' || action === 'applied',
    weekday: event.weekday === undefined ? undefined : weekdayNames[event.weekday],
    text: (name) => (typeof inputs[name] === 'string' ? inputs[name] : undefined),
    number: (name) => (typeof inputs[name] === 'number' ? inputs[name] : undefined),
    weightWords,
    today,
  }
  return describers[kind]?.(question)
}

interface Question {
  readonly action: RuleEvent['action']
  readonly isTaken: boolean
  readonly weekday: string | undefined
  readonly text: (name: string) => string | undefined
  readonly number: (name: string) => number | undefined
  readonly weightWords: WeightWords
  readonly today: Day
}

type Describer = (question: Question) => AnswerWords | undefined

const describers: Readonly<Partial<Record<RuleKind, Describer>>> = {
  'week.slot_drift': aboutWeekday((day) => `the time of your ${day} rides`),
  'week.longer': aboutWeekday((day) => `the length of your ${day} rides`),
  'week.fill': aboutWeekday((day) => `riding on ${day}s`),
  'week.new_day': aboutWeekday((day) => `riding on ${day}s`),
  'week.dropped_day': aboutWeekday((day) => `making ${day} a day off`),
  'week.eat_before': aboutWeekday((day) => `eating before your ${day} rides`),
  'week.disagree': ({ weekday, isTaken }) =>
    weekday ? weekdayAnswer(weekday, isTaken, `whether you ride on ${weekday}s`) : undefined,
  'plan.fit': longRide,
  'plan.missed': missedRide,
  'ftp.proposal': newFtp('from your rides'),
  'ftp.provisional': newFtp('from how your rides felt'),
  'plan.felt': newFtp('from how your rides felt'),
  'max_hr.ramp': ({ isTaken, number }) => {
    const bpm = number('bpm')
    if (bpm === undefined) return undefined
    return {
      what: `Your ramp test peaked at ${bpm} bpm.`,
      you: isTaken ? `You chose ${bpm} bpm` : 'You kept yours',
    }
  },
  'max_hr.peak': ({ isTaken, number }) => {
    const [bpm, currentBpm] = [number('bpm'), number('currentBpm')]
    if (bpm === undefined) return undefined
    const kept = currentBpm === undefined ? 'You kept yours' : `You kept ${currentBpm} bpm`
    return {
      what: `Your hard rides reached ${bpm} bpm, above your max.`,
      you: isTaken ? `You chose ${bpm} bpm` : kept,
    }
  },
  site_profile: siteNumbers,
}

function aboutWeekday(subject: (weekday: string) => string): Describer {
  return ({ weekday, isTaken }) =>
    weekday ? weekdayAnswer(weekday, isTaken, `about ${subject(weekday)}`) : undefined
}

function weekdayAnswer(weekday: string, isTaken: boolean, question: string): AnswerWords {
  return {
    what: `Ormelo asked ${question}.`,
    you: isTaken ? `You switched ${weekday}` : `You kept ${weekday} as it was`,
  }
}

function longRide({ weekday, action }: Question): AnswerWords | undefined {
  const answers: Readonly<Partial<Record<RuleEvent['action'], string>>> = {
    swapped: 'You rode a shorter one',
    ridden_anyway: 'You rode it anyway',
    moved: 'You moved it',
  }
  const you = answers[action]
  return weekday && you ? { what: `A ride ran longer than your ${weekday} has room for.`, you } : undefined
}

const reasonWords: ReadonlyMap<string | undefined, string> = new Map(Object.entries(missedReasonWords))

function missedRide({ action, text, today }: Question): AnswerWords | undefined {
  const [date, to] = [text('date'), text('to')]
  const what = date ? `You missed your ride ${formatOnDay(date, today)}.` : 'You missed a ride.'
  if (action === 'moved') {
    return {
      what: date && to ? `You moved ${movedRideWords(date, to, today)}.` : what,
      you: 'You picked a day',
    }
  }
  const reason = reasonWords.get(text('reason'))
  return action === 'answered' && reason ? { what, you: `You said: ${reason}` } : undefined
}

function movedRideWords(from: Day, to: Day, today: Day): string {
  const near = formatRelativeDay(from, today)
  const target = formatRelativeDay(to, today)
  const day = near === target ? formatLongDate(from) : near
  const owned = ['today', 'tomorrow', 'yesterday'].includes(day) ? `${day}’s` : `your ${day}`
  return `${owned} ride to ${target}`
}

function newFtp(source: string): Describer {
  return ({ action, isTaken, number }) => {
    const [current, proposed] = [number('currentWatts'), number('proposedWatts')]
    if (proposed === undefined) return undefined
    if (action === 'undone') {
      return current === undefined
        ? undefined
        : { what: `FTP ${proposed} → ${current} W, as it was before.`, you: 'You changed it back' }
    }
    const what =
      isTaken && current !== undefined
        ? `FTP ${current} → ${proposed} W, ${source}.`
        : `Ormelo suggested an FTP of ${proposed} W, ${source}.`
    if (action === 'applied') return { what, by: 'Ormelo changed it without asking, as you wanted.' }
    return { what, you: isTaken ? `You chose ${proposed} W` : 'You said not now' }
  }
}

function siteNumbers({ isTaken, number, text, weightWords }: Question): AnswerWords {
  const [ftp, weight] = [number('ftpWatts'), number('weightKg')]
  const parts = [
    ...(ftp === undefined ? [] : [`FTP ${ftp} W`]),
    ...(weight === undefined ? [] : [`weight ${weightWords(weight)}`]),
  ]
  const app = importSourceName(text('source'))
  const taken = parts.length > 1 ? 'You chose them' : 'You chose it'
  return {
    what:
      parts.length > 0 ? `${parts.join(' and ')}, from ${app}.` : `Ormelo suggested ${app}’s FTP and weight.`,
    you: isTaken ? taken : 'You said not now',
  }
}
