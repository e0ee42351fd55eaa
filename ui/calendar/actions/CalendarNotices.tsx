import { useEffect, useRef } from 'react'
import { Button } from '../../kit/Button.tsx'
import { Icon } from '../../kit/Icon.tsx'
import { Notice } from '../../kit/Notice.tsx'
import styles from './CalendarNotices.module.css'
import type { CalendarDesk, CalendarNotice } from './use-calendar-desk.ts'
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
      {notice && <NoticeLine notice={notice} undoing={operations.isPending('moveWorkout')} />}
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

function NoticeLine({ notice, undoing }: { readonly notice: CalendarNotice; readonly undoing: boolean }) {
  const line = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new notice takes the focus
  useEffect(() => line.current?.focus({ preventScroll: true }), [notice])
  return (
    <div ref={line} className={styles.notice} role="status" tabIndex={-1}>
      <Icon name="check" />
      <p>{notice.words}</p>
      {notice.undo && (
        <Button disabled={undoing} onClick={notice.undo}>
          Undo
        </Button>
      )}
    </div>
  )
}
