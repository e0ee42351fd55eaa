import type { ReactNode } from 'react'
import type { Day } from '#core/base/days.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { alwaysWords, changeWords, yesWords } from '#core/words/changes/change-words.ts'
import { WhyButton } from '../../why/WhyButton.tsx'
import { InsetSentence } from './InsetSentence.tsx'
import { UndoButton } from './UndoButton.tsx'

interface ChangeNoteProps {
  readonly change: PlanChange
  readonly today: Day
  /** What the rider answered to it, if they were asked. */
  readonly said?: 'made' | 'yes' | 'always'
  readonly justAlways?: boolean
  readonly onUndo?: (() => void) | undefined
  readonly onWhy?: (() => void) | undefined
  readonly pending?: boolean | undefined
  readonly more?: ReactNode
}

const wordsBySaid = { made: changeWords, yes: yesWords, always: alwaysWords } as const

/** A change on the card of its ride, with its way back. */
export function ChangeNote(props: ChangeNoteProps) {
  const { change, today, said = 'made', justAlways = false, onUndo, onWhy, pending = false, more } = props
  return (
    <InsetSentence
      actions={
        (onUndo || onWhy || more) && (
          <>
            {onUndo && <UndoButton onUndo={onUndo} pending={pending} />}
            {onWhy && <WhyButton disabled={pending} onClick={onWhy} />}
            {more}
          </>
        )
      }
    >
      {wordsBySaid[justAlways ? 'always' : said](change, today)}
    </InsetSentence>
  )
}
