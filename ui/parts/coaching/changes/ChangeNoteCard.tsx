import { formatRelativeDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { madeChangeSentence } from '#core/words/changes/change-words.ts'
import { Button } from '../../../kit/Button.tsx'
import { AppNote } from '../../theme/AppNote.tsx'
import { QuietWhy } from '../answers/AnswerButtons.tsx'
import { NoteStatus } from '../answers/NoteStatus.tsx'
import { UndoButton } from './UndoButton.tsx'

interface ChangeNoteCardProps {
  readonly change: PlanChange
  readonly today: Day
  /** The last word on the change: nothing is left to undo. */
  readonly said?: string | undefined
  readonly words?: string | undefined
  readonly retry?: (() => void) | undefined
  readonly onUndo?: (() => void) | undefined
  readonly onWhy?: (() => void) | undefined
  readonly pending?: boolean | undefined
}

/** A change whose ride is not on the day's card. */
export function ChangeNoteCard(props: ChangeNoteCardProps) {
  const { change, today, said, words, retry, onUndo, onWhy, pending = false } = props
  const about = change.scheduledId === undefined ? 'your FTP' : formatRelativeDay(change.date, today)
  return (
    <AppNote
      when="Today"
      label={`Ormelo’s note about ${about}`}
      card
      actions={
        <>
          {onUndo && said === undefined && <UndoButton onUndo={onUndo} pending={pending} />}
          {retry && (
            <Button loading={pending} onClick={retry}>
              Try again
            </Button>
          )}
          {onWhy && <QuietWhy disabled={pending} onWhy={onWhy} />}
        </>
      }
    >
      <NoteStatus ticked={!retry}>{said ?? words ?? madeChangeSentence(change, today)}</NoteStatus>
    </AppNote>
  )
}
