import { type ReactNode, useState } from 'react'
import type { GapAnswer } from '#platform/schedule/missed-store.ts'
import { usePlatform } from '../../services/use-platform.tsx'
import { IllDialog } from './IllDialog.tsx'
import type { SettleAnswer } from './use-missed-note.tsx'

type SickAnswer = Extract<GapAnswer, 'still_sick' | 'better'>

/** What the rider has answered, and what they then said of the signs. */
interface SickRider {
  readonly answer: SickAnswer
  readonly label: string
  readonly redFlag?: boolean
  readonly state: 'ask' | 'doctor'
}

interface SignsQuestion {
  readonly dialog: ReactNode
  ask(answer: SickAnswer, label: string): void
}

/** Asks a rider who was kept off the bike by an illness for its signs, before their answer counts. */
export function useSignsQuestion(pending: string | undefined, settle: SettleAnswer): SignsQuestion {
  const { missed } = usePlatform()
  const [rider, setRider] = useState<SickRider>()
  const close = () => setRider(undefined)

  async function answer({ answer, label }: SickRider, redFlag: boolean): Promise<void> {
    setRider({ answer, label, redFlag, state: 'ask' })
    const succeeded = await settle(label, 'missedReason', () => missed.answerReason(answer, redFlag))
    const needsDoctor = succeeded && redFlag && answer === 'still_sick'
    setRider(needsDoctor ? { answer, label, state: 'doctor' } : undefined)
  }

  async function back(): Promise<void> {
    await settle('back', 'missedBack', missed.back)
    close()
  }

  const given = rider?.redFlag === undefined ? undefined : rider.redFlag ? 'yes' : 'no'
  return {
    dialog: rider && (
      <IllDialog
        state={rider.state}
        isOver={rider.answer === 'better'}
        pending={pending === 'back' ? 'back' : given}
        onAnswer={(redFlag) => void answer(rider, redFlag)}
        onBack={() => void back()}
        onClose={close}
      />
    ),
    ask: (answer, label) => setRider({ answer, label, state: 'ask' }),
  }
}
