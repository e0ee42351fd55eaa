/*
 * Draws one ride as a single large button: name and details, a small shape of the ride, and up to
 * three figures. The row reports its button to the caller when it is attached, and hands over the
 * ride when clicked. The figures are chosen in rideFigures; this code only decides how a missing
 * or estimated one looks and sounds.
 */
import { memo, useCallback } from 'react'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { isWholeWorkout } from '#core/training/workouts/completed-workout.ts'
import { formatClock } from '#core/words/durations.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { cutShortWords } from '#core/words/rides.ts'
import { Facts } from '../../../kit/Facts.tsx'
import { Text } from '../../../kit/Text.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { useUnits } from '../../../parts/services/use-units.ts'
import { NoValue } from '../NoValue.tsx'
import { RideTestChip } from '../RideTestChip.tsx'
import { RideZone } from '../RideZone.tsx'
import { rideStartWords } from '../ride-words.ts'
import { SmallRideShape } from '../shape/SmallRideShape.tsx'
import styles from './RideRow.module.css'
import { type RideFigure, rideFigures } from './ride-figures.ts'

/**
 * The row is memoized on these three props, so both callbacks have to keep their identity between
 * renders. A new function each time would make every row draw again.
 */
interface RideRowProps {
  readonly ride: Ride
  readonly onOpen: (ride: Ride) => void
  /** Called with the row's button whenever it comes into view. */
  readonly onShown: (ride: Ride, button: HTMLButtonElement) => void
}

/**
 * One ride of the history: what it was, when, what it looked like and what it came to. A list that scrolls
 * draws all its rows again, so one that did not change stays as it is.
 */
export const RideRow = memo(function RideRow({ ride, onOpen, onShown }: RideRowProps) {
  const { clock } = useUnits()
  // React calls a ref again whenever the function itself changes, so a fresh one per render would
  // report the button each time. This one changes only with the ride or onShown, and then reports
  // the button for the new ride.
  const attach = useCallback(
    (button: HTMLButtonElement | null) => {
      // React passes null when the button is detached, which is not worth reporting.
      if (button) onShown(ride, button)
    },
    [ride, onShown],
  )
  const title = rideTitle(ride)
  // A full title becomes the headline and moves the ride's title to the byname beside it. Without
  // one, the ride's title is the headline, styled as a workout if the ride has a workout name.
  const { full } = ride.workoutTitle ?? {}
  // The shape is hidden from screen readers. Its key is the ride, so a row that is given another
  // ride starts a new shape and carries no state over.
  return (
    <button
      ref={attach}
      type="button"
      className={styles.row}
      data-track="ride"
      data-track-id={ride.id}
      onClick={() => onOpen(ride)}
    >
      <span className={styles.words}>
        <span className={styles.name}>
          <b title={full ?? title} className={ride.workoutName && !full ? styles.workout : undefined}>
            {full ?? title}
          </b>
          {full && <span className={styles.byname}>{title}</span>}
          <RideTestChip test={ride.test} />
        </span>
        <span className={styles.meta}>
          <RideZone ride={ride} />
          <Facts>
            {joinFacts(
              rideStartWords(ride, clock),
              formatClock(ride.metrics.durationSeconds),
              !isWholeWorkout(ride) && cutShortWords(ride),
            )}
          </Facts>
        </span>
      </span>
      <span className={styles.shape} aria-hidden="true">
        <SmallRideShape key={ride.id} ride={ride} />
      </span>
      <span className={styles.figures}>
        {rideFigures(ride).map((figure) => (
          <Figure key={figure.label} {...figure} />
        ))}
      </span>
    </button>
  )
})

/**
 * An estimated load of 61.6 arrives as '62' with about set, so it shows as ≈62 and is read as
 * 'about 62'. A figure without a value keeps its label and shows the placeholder.
 */
function Figure({ label, value, about }: RideFigure) {
  return (
    <span className={styles.figure}>
      <span className={styles.value}>
        {about && (
          <>
            <span aria-hidden="true">≈</span>
            <VisuallyHidden>about </VisuallyHidden>
          </>
        )}
        {value ?? <NoValue />}
      </span>{' '}
      <Text as="span" size="caption" tone="quiet">
        {label}
      </Text>
    </span>
  )
}
