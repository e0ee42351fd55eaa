import { formatDayMonth, formatShortDate, shortDateParts } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { formatClock } from '#core/words/durations.ts'
import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../../kit/dialog/DialogActions.tsx'

export function DeleteRideDialog(props: {
  readonly ride: Ride
  readonly isPending: boolean
  readonly onDelete: () => Promise<void>
  readonly onClose: () => void
}) {
  const { ride, isPending, onDelete, onClose } = props
  const day = localDateOf(ride.startedAt)
  const date = shortDateParts(day).year ? formatShortDate(day) : formatDayMonth(day)
  return (
    <Dialog
      size="ask"
      title="Delete this ride?"
      trackAs="Delete this ride?"
      description={
        <>
          <b>{rideTitle(ride)}</b>, {date}, {formatClock(ride.metrics.durationSeconds)}. This can’t be undone.
        </>
      }
      closeButton={false}
      dismissible={!isPending}
      onClose={onClose}
    >
      <DialogActions>
        <Button size="dialog" variant="dangerOutline" loading={isPending} onClick={() => void onDelete()}>
          Delete
        </Button>
        <Button size="dialog" variant="primary" disabled={isPending} onClick={onClose}>
          Keep
        </Button>
      </DialogActions>
    </Dialog>
  )
}
