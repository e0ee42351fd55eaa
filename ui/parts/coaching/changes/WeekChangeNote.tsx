import type { Day } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { madeChangeSentence } from '#core/words/changes/change-words.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { AppNote } from '../../theme/AppNote.tsx'
import { useWay } from '../../way/way.ts'
import { QuietWhy } from '../answers/AnswerButtons.tsx'

interface WeekChangeNoteProps {
  readonly change: PlanChange
  readonly today: Day
  readonly onWhy: () => void
}

/** A change of a day that has passed, for a rider who was not here to see it. */
export function WeekChangeNote({ change, today, onWhy }: WeekChangeNoteProps) {
  const openWeek = useWay().to({ screen: 'week' })
  return (
    <AppNote
      when="Today"
      label="Ormelo’s note about your week"
      card
      actions={
        <>
          <QuietWhy onWhy={onWhy} />
          {openWeek && <LinkButton onClick={openWeek}>See this week’s changes</LinkButton>}
        </>
      }
    >
      <p>While you were away, {madeChangeSentence(change, today)}</p>
    </AppNote>
  )
}
