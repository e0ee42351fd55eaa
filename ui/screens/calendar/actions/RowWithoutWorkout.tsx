import { plannedActivityLabel } from '#core/words/activities.ts'
import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../../kit/dialog/DialogActions.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import type { CalendarHost } from './calendar-host.ts'
import { rideActionError } from './ride-action-error.ts'
import type { WeekSheet } from './week-sheet.ts'

/** A planned activity that Ormelo has no workout for: it can only be skipped. */
export function RowWithoutWorkout(props: {
  readonly sheet: Extract<WeekSheet, { readonly kind: 'missing' | 'elsewhere' }>
  readonly host: CalendarHost
}) {
  const { sheet, host } = props
  const { row } = sheet
  const { desk, rides } = host
  const isSkipped = row.status === 'skipped'
  const busy = desk.operations.isPending('status')
  const error = rideActionError(desk)
  const activity = plannedActivityLabel(row).label.toLowerCase()
  return (
    <Dialog
      size="ask"
      title={row.name}
      trackAs="row-without-workout"
      description={
        sheet.kind === 'missing'
          ? 'This workout isn’t in your library yet. Import it to ride it, or skip it.'
          : `This is a ${activity} from your plan. It’s off the bike, so it’s yours to do on your own, or to skip.`
      }
      closeButton={false}
      dismissible={!busy}
      onClose={desk.close}
    >
      {error && <FormAlert>{error}</FormAlert>}
      <DialogActions>
        <Button
          size="dialog"
          disabled={busy}
          onClick={() => void (isSkipped ? rides.restore(row) : rides.skip(row))}
        >
          {isSkipped ? 'Restore' : 'Skip'}
        </Button>
        <Button size="dialog" variant="primary" disabled={busy} onClick={desk.close}>
          Close
        </Button>
      </DialogActions>
    </Dialog>
  )
}
