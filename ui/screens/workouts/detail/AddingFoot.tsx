import type { Workout } from '#core/contract/records/workout-records.ts'
import { Button } from '../../../kit/Button.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import styles from './DetailFoot.module.css'
import type { AddingDetail } from './detail-props.ts'

/** The way back to the list of workouts, or onto the day. */
export function AddingFoot({
  adding: { label, error, busy, onAdd },
  loaded,
  onClose,
}: {
  readonly adding: AddingDetail
  readonly loaded: Workout | undefined
  readonly onClose: () => void
}) {
  return (
    <>
      {error && (
        <Notice tone="error" title="Couldn’t add this ride. Try again.">
          {error}
        </Notice>
      )}
      <Row wrap justify="End">
        <Button variant="ghost" size="dialog" flush="start" disabled={busy} onClick={onClose}>
          ‹ Back to the list
        </Button>
        <span className={styles.space} />
        <Button
          variant="primary"
          size="dialog"
          disabled={!loaded}
          loading={busy}
          onClick={() => loaded && onAdd(loaded)}
        >
          {label}
        </Button>
      </Row>
    </>
  )
}
