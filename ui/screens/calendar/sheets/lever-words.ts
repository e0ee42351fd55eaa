import { waitsForRider } from '#core/words/plans.ts'

/** What a rider can do when a week does not go as planned. */
export type Lever = 'shift' | 'days' | 'stop' | 'off' | 'ill' | 'injured' | 'usual'

interface LeverWords {
  readonly name: string
  readonly line: string
}

/** The plan is named where there is one. */
export function leverWords(lever: Lever, planName?: string, planStarted = true): LeverWords {
  return words[lever]({ plan: planName ?? 'the plan', hasPlan: planName !== undefined, planStarted })
}

/** Who is off sick or injured looks for the way back, which is the same lever. */
export const backWords: Readonly<Record<'ill' | 'injured', LeverWords>> = {
  ill: { name: 'I’m back', line: `The plan ${waitsForRider}.` },
  injured: { name: 'I’m back', line: 'Easy rides only, or anything again.' },
}

interface PlanFacts {
  readonly plan: string
  readonly hasPlan: boolean
  readonly planStarted: boolean
}

const words: Readonly<Record<Lever, (facts: PlanFacts) => LeverWords>> = {
  shift: () => ({
    name: 'Shift the plan…',
    line: 'Put the next ride on another day; everything after follows.',
  }),
  days: () => ({
    name: 'Change riding days…',
    line: 'Ride the rest of the plan on other days of the week.',
  }),
  stop: ({ plan, planStarted }) => ({
    name: 'Stop the plan…',
    line: planStarted
      ? `End ${plan} today; the rides you have done stay.`
      : `Take ${plan} off your calendar before it starts.`,
  }),
  off: ({ hasPlan }) => ({
    name: 'Days off…',
    line: hasPlan ? 'Days you can’t ride: their rides move after them, or go.' : 'Days you can’t ride.',
  }),
  ill: ({ planStarted }) => ({
    name: 'I’m sick',
    line: planStarted
      ? 'No rides until you say you’re better.'
      : 'The plan waits to start until you say you’re back.',
  }),
  injured: ({ planStarted }) => ({
    name: 'I’m injured',
    line: planStarted
      ? 'Easy rides only, or none, until you’re cleared.'
      : 'Hard rides stay easy, or the plan waits to start, until you’re cleared.',
  }),
  usual: () => ({
    name: 'Edit your schedule…',
    line: 'Which days you ride, and how long you have.',
  }),
}
