import { DoneNotice } from '../../../kit/DoneNotice.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import type { CalendarDesk } from './use-calendar-desk.ts'
import type { RideInPlace } from './use-ride-in-place.ts'

/** Failures that have no other place, in the order that they stand in. */
const errorSlots = [
  'openPlanned',
  'status',
  'moveWorkout',
  'moveBreak',
  'usual',
  'respond',
  'why',
  'missed',
  'undoReplace',
] as const

/** What the last action did, and what went wrong. */
export function CalendarNotices({
  desk,
  place,
}: {
  readonly desk: CalendarDesk
  /** Where rides are opened. */
  readonly place: Pick<RideInPlace, 'error' | 'dismissError'>
}) {
  const { notice, operations } = desk
  return (
    <>
      {notice && <DoneNotice done={notice} undoing={operations.isPending('moveWorkout')} />}
      {place.error && <Notice tone="error" title={place.error} onDismiss={place.dismissError} />}
      {errorSlots.map((slot) => {
        const error = operations.errorOf(slot)
        return error ? (
          <Notice key={slot} tone="error" title={error} onDismiss={() => operations.dismiss(slot)} />
        ) : null
      })}
    </>
  )
}
