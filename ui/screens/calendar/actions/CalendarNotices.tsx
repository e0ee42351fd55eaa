import { DoneNotice } from '../../../kit/DoneNotice.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import type { OpenedRidePlace } from '../../rides/index.ts'
import { noticedActions } from './calendar-failures.ts'
import { isRideErrorInDialog } from './ride-action-error.ts'
import type { CalendarDesk } from './use-calendar-desk.ts'

/** What the last action did, and what went wrong. */
export function CalendarNotices({
  desk,
  place,
}: {
  readonly desk: CalendarDesk
  /** Where rides are opened. */
  readonly place: Pick<OpenedRidePlace, 'error' | 'dismissError'>
}) {
  const { notice, operations } = desk
  return (
    <>
      {notice && <DoneNotice done={notice} undoing={operations.isPending('moveWorkout')} />}
      {place.error && <Notice tone="error" title={place.error} onDismiss={place.dismissError} />}
      {noticedActions.map((slot) => {
        const error = isRideErrorInDialog(desk.sheet, slot) ? undefined : operations.errorOf(slot)
        return error ? (
          <Notice key={slot} tone="error" title={error} onDismiss={() => operations.dismiss(slot)} />
        ) : null
      })}
    </>
  )
}
