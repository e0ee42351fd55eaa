import { useState } from 'react'
import type { Instant } from '#core/base/days.ts'
import { isAskedByItself, type WeekQuestion } from '#core/schedule/rhythm/week-question.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'
import { describeWeekSwitch } from '#core/words/week-proposals.ts'
import { useHeld } from '../../../kit/hooks/use-held.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { savingFailure, type TodayOperations } from '../today-failures.ts'

export interface WeekAnswering {
  /** What is asked about the usual week. */
  readonly proposal: WeekQuestion | undefined
  /** The day that it is about, already while the proposal itself is worked out. */
  readonly weekday: number | undefined
  readonly inFlight: { readonly answer: 'switch' | 'keep'; readonly choice?: number } | undefined
  /** What came of the last answer, as long as it still holds. */
  readonly said: string | undefined
  answer(proposal: WeekQuestion, answer: 'switch' | 'keep', choice?: number): void
}

interface Switched {
  readonly proposal: WeekQuestion
  readonly choice: number
  readonly writtenAt: Instant | undefined
}

/** The question about the rider's usual week. */
export function useWeekProposal({ run }: TodayOperations): WeekAnswering {
  const { week } = usePlatform()
  const slots = useObservableValue(week.week)
  const unanswered = useObservableValue(week.unanswered)
  const isLoaded = useObservableValue(week.loaded)
  const hasFailed = useObservableValue(week.loadError) !== undefined
  const [inFlight, setInFlight] = useState<WeekAnswering['inFlight']>()
  const proposals = useHeld(useObservableValue(week.proposals), inFlight !== undefined)
  const [switched, setSwitched] = useState<Switched>()
  const [hasKept, setKept] = useState(false)
  const slotTime = (weekday: number) => weekSlotOf(week.week.get(), weekday)?.updatedAt

  async function answer(proposal: WeekQuestion, given: 'switch' | 'keep', choice = 0): Promise<void> {
    setInFlight({ answer: given, choice })
    const spec = {
      key: 'respond',
      operation: 'respondToProposal',
      failure: savingFailure,
      context: { weekday: proposal.weekday, proposalKind: proposal.kind, answer: given },
    } as const
    const { ok } = await run(spec, () => week.respond(proposal, given, choice))
    setInFlight(undefined)
    if (!ok) return
    if (given === 'switch') setSwitched({ proposal, choice, writtenAt: slotTime(proposal.weekday) })
    else setKept(true)
  }

  const isSwitched =
    switched && weekSlotOf(slots, switched.proposal.weekday)?.updatedAt === switched.writtenAt
  const asked = isLoaded || hasFailed ? proposals : unanswered
  const proposal = proposals.find(isAskedByItself)
  return {
    proposal,
    weekday: asked.find(isAskedByItself)?.weekday,
    inFlight,
    said: isSwitched
      ? `${describeWeekSwitch(switched.proposal, switched.choice)} The rest of your week stays as it is.`
      : hasKept && !proposal
        ? 'Your week stays as it is.'
        : undefined,
    answer: (proposal, given, choice) => void answer(proposal, given, choice),
  }
}
