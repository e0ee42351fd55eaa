import { type ReactNode, useState } from 'react'
import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import { undoRefusalWords } from '#core/schedule/changes/undo-words.ts'
import { missedHeadline } from '#core/schedule/missed/missed-headline.ts'
import {
  type PausedPlanWords,
  pausedPlanWords,
  rideNowMinutesLine,
} from '#core/schedule/missed/missed-words.ts'
import type { BendsStore } from '#platform/schedule/bends-store.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'
import { WhySheet } from '../../kit/why/WhySheet.tsx'
import type { WhyModel } from '../../kit/why/why-model.ts'
import type { PlanAnswer } from '../answers/question-props.ts'
import { askWhy } from './ask-why.tsx'
import { ChangeQuestionCard, type MissedChangeQuestion } from './ChangeQuestionCard.tsx'
import { changeQuestionWhy } from './change-question-why.ts'
import { GapQuestionCard } from './GapQuestionCard.tsx'
import { gapQuestionWhy, injuryQuestionWhy } from './gap-whys.tsx'
import { clearedLabels, MissedNoteCard, stopAskingLabel, weekLabels } from './MissedNoteCard.tsx'
import { noteStateOf } from './missed-note-state.ts'

/** What the Today screen shows after missed rides, each part in its place. */
export interface MissedCards {
  readonly sheet?: ReactNode
  /** In place of the day's ride. */
  readonly paused?: PausedPlan
  readonly card?: ReactNode
  /** The question whose card stands in `card`, for a screen that draws it itself. */
  readonly question?: MissedChangeQuestion
  readonly note?: ReactNode
}

export interface PausedPlan extends PausedPlanWords {
  readonly onBack: () => void
  readonly onUndo?: () => void
  readonly pending?: 'back' | 'undo'
}

export interface MissedQuestionsOptions {
  readonly today: Day
  readonly canRide: boolean
  readonly link?: ReactNode
  /** Runs an operation by its name and tells whether it succeeded. */
  readonly run: (operation: string, task: () => Promise<unknown>) => Promise<boolean>
  readonly onRide?: (() => void) | undefined
  readonly onMove?: ((scheduledId: EntityId) => void) | undefined
  readonly onChanged: () => void
}

interface SaidNote {
  readonly words: string
  /** The changes that can be undone from it. */
  readonly groupId?: EntityId | undefined
}

export function useMissedQuestions(options: MissedQuestionsOptions): MissedCards {
  const { today, canRide, link, run, onRide, onMove, onChanged } = options
  const { missed, bends } = usePlatform()
  const gap = useObservableValue(missed.gap)
  const proposal = useObservableValue(missed.proposal)
  const { paused } = useObservableValue(missed.status)
  const ask = useObservableValue(missed.ask)
  const questions = useObservableValue(bends.questions)
  const standing = useObservableValue(bends.standing)
  const [pending, setPending] = useState<string>()
  const [said, setSaid] = useState<SaidNote>()
  const [why, setWhy] = useState<WhyModel>()

  const settle = async (label: string, operation: string, task: () => Promise<unknown>) => {
    setPending(label)
    const succeeded = await run(operation, task)
    setPending(undefined)
    if (succeeded) onChanged()
    return succeeded
  }

  function pausedPlan(): PausedPlan | undefined {
    if (!paused) return undefined
    const back = paused.reason === 'injured' ? missed.cleared : missed.back
    return {
      ...pausedPlanWords(paused, today),
      onBack: () => void settle('back', 'missedBack', back),
      ...(paused.undoable ? { onUndo: () => void settle('undo', 'missedUndoSick', missed.undoSick) } : {}),
      ...(pending === 'back' || pending === 'undo' ? { pending } : {}),
    }
  }

  function gapCard(): ReactNode {
    if (!gap) return undefined
    const { step, days, today: todayRide, offSickFrom, event } = gap
    return (
      <GapQuestionCard
        step={step}
        days={days}
        todayRide={todayRide}
        canRide={canRide}
        link={link}
        pending={pending}
        onAnswer={async (answer, label) => {
          const succeeded = await settle(label, 'missedReason', () => missed.answerReason(answer))
          if (succeeded && answer === 'ride_as_planned' && canRide && todayRide) onRide?.()
        }}
        onInjury={(level, label) => void settle(label, 'missedInjured', () => missed.injured(level))}
        onWhy={() =>
          setWhy(
            step === 'injury'
              ? injuryQuestionWhy(today)
              : gapQuestionWhy({ days, today, offSickFrom, easierOn: standing?.easier ?? false, event }),
          )
        }
      />
    )
  }

  function changeQuestion(): MissedChangeQuestion | undefined {
    const asked = questions.find(({ occasion }) => occasion.id === proposal?.occasionId)
    const words = proposal && missedHeadline(proposal, today)
    if (!asked || !words || gap || paused) return undefined
    const occasionId = asked.occasion.id
    const always = asked.decision.alwaysKind !== undefined
    return {
      ...words,
      occasionId,
      always,
      ...(isPlanAnswer(pending) ? { pending } : {}),
      onAnswer: (answer) =>
        void settle(answer, 'missedChange', async () => {
          await bends.answer(occasionId, answer)
          await missed.refresh()
        }),
      onWhy: () => setWhy(changeQuestionWhy(proposal, today, always)),
    }
  }

  /** Names the first of the rides that got longer, and lets the rider take all of them back. */
  const sayLonger = () => {
    const [first] = bends.made
      .get()
      .filter(({ rule, reason, undoneAt }) => rule === 'I5' && reason.longer === true && !undoneAt)
      .toSorted((a, b) => a.date.localeCompare(b.date))
    if (!first) return
    const { minutes } = first.reason
    setSaid({
      words: rideNowMinutesLine(first.date, typeof minutes === 'number' ? minutes : 0, today),
      groupId: first.groupId,
    })
  }

  const answerAsk = async (yes: boolean, label: string) => {
    switch (ask?.kind) {
      case 'drop_weeks':
        await settle(label, 'missedDropWeeks', () => missed.answerDropWeeks(yes))
        break
      case 'step_back':
        await settle(label, 'missedStepBack', () => missed.answerStepBack(yes))
        break
      case 'longer':
        if ((await settle(label, 'missedLonger', () => missed.answerLonger(yes))) && yes) sayLonger()
        break
    }
  }

  const undoSaid = async (groupId: EntityId) => {
    if (await settle('Undo', 'missedUndo', () => undoGroup(bends, groupId))) setSaid(undefined)
  }

  function noteCard(): ReactNode {
    const state = said
      ? ({ kind: 'said', words: said.words, undo: said.groupId !== undefined } as const)
      : ask && noteStateOf(ask)
    if (!state) return undefined
    const groupId = said?.groupId
    const missedRow = !said && ask?.kind === 'let_go' ? ask.row : undefined
    const reasons = !said && ask ? askWhy(ask, today) : undefined
    return (
      <MissedNoteCard
        state={state}
        today={today}
        pending={pending}
        onAnswer={answerAsk}
        onCleared={async (yes) => {
          const label = yes ? clearedLabels.yes : clearedLabels.no
          const succeeded = await settle(label, 'missedCleared', () => missed.answerCleared(yes))
          if (succeeded && yes) setSaid({ words: 'Your hard rides are back.' })
        }}
        onWeek={(choice) =>
          void settle(weekLabels[choice], 'answerMissed', () =>
            missed.answer(choice === 'repeat' ? 'step_back' : 'carry_on'),
          )
        }
        onStopAsking={() => void settle(stopAskingLabel, 'missedStopAsking', missed.stopAskingCleared)}
        onMove={missedRow && onMove && (() => onMove(missedRow.id))}
        onUndo={groupId === undefined ? undefined : () => void undoSaid(groupId)}
        onWhy={reasons && (() => setWhy(reasons))}
      />
    )
  }

  const question = changeQuestion()
  return present({
    sheet: why && <WhySheet why={why} onClose={() => setWhy(undefined)} />,
    paused: pausedPlan(),
    card: question ? <ChangeQuestionCard question={question} link={link} /> : gapCard(),
    question,
    note: noteCard(),
  })
}

function isPlanAnswer(pending: string | undefined): pending is PlanAnswer {
  return pending === 'yes' || pending === 'not_now' || pending === 'always'
}

/** Fails with the reason when nothing was undone. */
async function undoGroup(bends: Pick<BendsStore, 'undoGroup'>, groupId: EntityId): Promise<void> {
  const result = await bends.undoGroup(groupId)
  if (!result.ok) throw new Error(undoRefusalWords(result.why))
}
