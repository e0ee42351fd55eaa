import { useState } from 'react'
import type { EventReachWords } from '#core/words/event-reach.ts'
import { Button } from '../../kit/Button.tsx'
import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../kit/dialog/DialogActions.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { Text } from '../../kit/Text.tsx'
import { WhyButton } from '../why/WhyButton.tsx'

interface EventReachNoteProps {
  readonly reach: EventReachWords
  readonly onWhy?: () => void
}

/** Tells that the rider's longest ride is short for their event, and why that matters. */
export function EventReachNote({ reach, onWhy }: EventReachNoteProps) {
  const { eventWords, hoursWords, middleWords, needWords } = reach
  const [open, setOpen] = useState(false)
  return (
    <>
      <Text size="small" tone="soft">
        Your longest ride is probably short for {eventWords}.{' '}
        <WhyButton
          inText
          label="Why? Your longest ride"
          onClick={() => {
            onWhy?.()
            setOpen(true)
          }}
        />
      </Text>
      {open && (
        <Dialog
          title="How long your longest ride needs to be"
          trackAs="How long your longest ride needs to be"
          onClose={() => setOpen(false)}
        >
          <Stack gap={3}>
            <p>
              For an event, Ormelo wants your longest training ride to be at least a third as long as the
              event. For {hoursWords}, it counts the event as {middleWords}, so your longest ride should be{' '}
              {needWords}.
            </p>
            <p>
              This is Ormelo’s working rule, not a number from research. If you’ve ridden events this long
              before, you may need less.
            </p>
          </Stack>
          <DialogActions>
            <Button size="dialog" onClick={() => setOpen(false)}>
              Close
            </Button>
          </DialogActions>
        </Dialog>
      )}
    </>
  )
}
