import { useState } from 'react'
import type { InjuryLevel } from '#core/schedule/missed/missed-proposal.ts'
import type { MissedChoice } from '#platform/schedule/missed-store.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { CalendarDesk } from './use-calendar-desk.ts'

type MissedPending = 'yes' | 'no' | 'back' | InjuryLevel

export interface MissedActions {
  readonly pending: MissedPending | undefined
  /** Says whether the answer was taken. */
  answer(choice: MissedChoice, button: 'yes' | 'no'): Promise<boolean>
  ill(redFlag: boolean): Promise<void>
  injured(level: InjuryLevel): Promise<void>
  back(): Promise<void>
}

const failure = 'Couldn’t save your answer'

const injuredWords: Readonly<Record<InjuryLevel, string>> = {
  easy_only: 'Hard rides stay easy until you say you’re cleared.',
  not_riding: 'No rides until you’re cleared.',
  anything: 'Nothing changes.',
}

/** What the rider says about missed rides, illness and injuries. */
export function useMissedActions(desk: CalendarDesk, reload: () => Promise<void>): MissedActions {
  const { missed } = usePlatform()
  const { run } = desk.operations
  const [pending, setPending] = useState<MissedPending>()

  async function say(button: MissedPending, operation: string, work: () => Promise<void>): Promise<boolean> {
    setPending(button)
    const result = await run({ key: 'missed', operation, failure }, work)
    setPending(undefined)
    return result.ok
  }

  function finish(words: string): void {
    desk.finish(words)
    void reload()
  }

  return {
    pending,
    answer: (choice, button) => say(button, 'answerMissed', () => missed.answer(choice)),
    async ill(redFlag) {
      if (!(await say(redFlag ? 'yes' : 'no', 'missedIll', () => missed.ill(redFlag)))) return
      if (redFlag) {
        desk.open({ kind: 'ill', doctor: true })
        void reload()
      } else {
        finish('No rides until you’re better.')
      }
    },
    async injured(level) {
      if (await say(level, 'missedInjured', () => missed.injured(level))) finish(injuredWords[level])
    },
    async back() {
      if (await say('back', 'missedBack', () => missed.back())) finish('The plan starts again today.')
    },
  }
}
