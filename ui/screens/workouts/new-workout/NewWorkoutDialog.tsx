import { ChartNoAxesColumn, TextCursorInput } from 'lucide-react'
import { useState } from 'react'
import { type NewWorkoutDraft, scratchWorkoutDraft } from '#core/workouts/composer/new-workout-draft.ts'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { OptionCard } from '../../../kit/form/OptionCard.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { DescribeDialog } from './DescribeDialog.tsx'

interface NewWorkoutDialogProps {
  readonly ftpWatts: number
  /** What the rider wrote before, and closed the dialog on. */
  readonly firstText?: string
  readonly onTextChange?: (text: string) => void
  readonly onStart: (draft: NewWorkoutDraft) => void
  readonly onClose: () => void
}

/** Two ways to a workout of one's own. Nothing is kept before the rider saves it in the editor. */
export function NewWorkoutDialog(props: NewWorkoutDialogProps) {
  const { ftpWatts, firstText = '', onTextChange, onStart, onClose } = props
  const [step, setStep] = useState<'choose' | 'describe'>('choose')
  const [text, setText] = useState(firstText)
  if (step === 'describe') {
    return (
      <DescribeDialog
        ftpWatts={ftpWatts}
        text={text}
        onTextChange={(typed) => {
          setText(typed)
          onTextChange?.(typed)
        }}
        onStart={onStart}
        onBack={() => setStep('choose')}
        onClose={onClose}
      />
    )
  }
  return (
    <Dialog size="detail" title="New workout" trackAs="New workout" onClose={onClose}>
      <Stack>
        <OptionCard
          kind="action"
          leading={<ChartNoAxesColumn aria-hidden="true" />}
          title="Start from scratch"
          description="An easy 14 min ride you change step by step"
          onClick={() => onStart(scratchWorkoutDraft)}
        />
        <OptionCard
          kind="action"
          leading={<TextCursorInput aria-hidden="true" />}
          title="Describe your workout"
          description="Write it the way you’d tell a friend, and Ormelo builds the steps"
          onClick={() => setStep('describe')}
        />
      </Stack>
    </Dialog>
  )
}
