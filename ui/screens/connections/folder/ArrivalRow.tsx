import type { EntityId } from '#core/base/ids.ts'
import type { FolderArrival } from '#core/contract/records/session-state.ts'
import { Button } from '../../../kit/Button.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { ListRow } from '../../../kit/list/ListRow.tsx'
import { Text } from '../../../kit/Text.tsx'
import { arrivalLine } from './arrival-words.ts'
import styles from './folder.module.css'

/** The ways to what a file became, where those screens can be reached. */
export interface ArrivalWays {
  readonly onOpenRide?: ((id: EntityId) => void) | undefined
  readonly onOpenWorkout?: ((id: EntityId) => void) | undefined
}

interface ArrivalRowProps extends ArrivalWays {
  readonly arrival: FolderArrival
  readonly onUndo: (id: string) => void
}

export function ArrivalRow({ arrival, onUndo, onOpenRide, onOpenWorkout }: ArrivalRowProps) {
  const { id, name, outcome, rideId, workoutId } = arrival
  const isAdded = outcome === 'added'
  const open =
    (isAdded && rideId && onOpenRide && (() => onOpenRide(rideId))) ||
    (isAdded && workoutId && onOpenWorkout && (() => onOpenWorkout(workoutId)))
  const words = arrivalLine(arrival)
  return (
    <ListRow
      actions={
        isAdded && (
          <Button
            variant="ghost"
            flush="end"
            aria-label={`Undo ${name}`}
            data-track="undo-arrival"
            onClick={() => onUndo(id)}
          >
            Undo
          </Button>
        )
      }
    >
      <div className={styles.arrival}>
        <Text as="span" className={styles.file}>
          {name}
        </Text>
        {open ? (
          <LinkButton data-track="open-arrival" data-track-id={id} onClick={open}>
            {words}
          </LinkButton>
        ) : (
          <Text as="span" size="small" tone={isAdded ? 'soft' : 'quiet'}>
            {words}
          </Text>
        )}
      </div>
    </ListRow>
  )
}
