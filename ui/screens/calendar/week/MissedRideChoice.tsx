import { Button } from '../../../kit/Button.tsx'
import { AppNote } from '../../../parts/theme/AppNote.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import type { DayActions } from './day-actions.ts'
import type { MissedChoice } from './week-day.ts'

/** Offers a missed ride that can still be ridden another day. */
export function MissedRideChoice(props: {
  /** `Tuesday` */
  readonly day: string
  readonly choice: MissedChoice
  readonly busy: boolean
  readonly actions: Pick<DayActions, 'onMissed' | 'onWhy'>
}) {
  const { day, choice, busy, actions } = props
  const { row, words } = choice
  const { onMissed, onWhy } = actions
  if (!onMissed) return null
  return (
    <AppNote
      when={`about ${day}`}
      label={`${day}’s missed ride`}
      actions={
        <>
          <Button disabled={busy} onClick={() => onMissed(row, 'pick')}>
            Pick a day
          </Button>
          <Button variant="ghost" disabled={busy} onClick={() => onMissed(row, 'skip')}>
            Skip it
          </Button>
          {onWhy && (
            <WhyButton
              label={`Why ride ${day}’s ride another day?`}
              track="why-move"
              onClick={() => onWhy('missed', row)}
            />
          )}
        </>
      }
    >
      <b>{words}</b> Ride it another day?
    </AppNote>
  )
}
