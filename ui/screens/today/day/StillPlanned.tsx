import { useId } from 'react'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { plannedActivityLabel } from '#core/words/activities.ts'
import { formatShortDuration } from '#core/words/durations.ts'
import { joinFacts, lowerFirst } from '#core/words/phrases.ts'
import { Button } from '../../../kit/Button.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { RideMark } from '../../../parts/marks/RideMark.tsx'
import { ReplaceWithRide } from '../../../parts/today/ReplaceWithRide.tsx'
import styles from './DayCard.module.css'

export interface StillPlannedProps {
  readonly row: ScheduledWorkout
  readonly workout: Workout | null | undefined
  /** Those of the day that could count for it. */
  readonly rides: readonly Ride[]
  /** Where rides are possible. */
  readonly onRide?: ((workout: Workout, row: ScheduledWorkout) => void) | undefined
  readonly onReplace: (row: ScheduledWorkout, ride: Ride) => void
  readonly replacing: boolean
  readonly replaceError?: string | undefined
  readonly skipError?: string | undefined
  readonly onMove: (row: ScheduledWorkout) => void
  readonly onSkip: (row: ScheduledWorkout) => void
  readonly onDetails: (row: ScheduledWorkout, workout: Workout) => void
}

/** The day's planned ride beside another that was ridden. */
export function StillPlanned(props: StillPlannedProps) {
  const { row, workout, rides, onRide, onReplace, replacing, replaceError, onMove, onSkip, onDetails } = props
  const error = replaceError ?? props.skipError
  const id = useId()
  const facts = joinFacts(
    !!row.durationSeconds && formatShortDuration(row.durationSeconds),
    lowerFirst(plannedActivityLabel(row).label),
  )
  return (
    <Surface as="article" className={styles.stillPlanned} aria-labelledby={id}>
      <div>
        <Text id={id} as="h3" size="label">
          Still planned today: <em>{row.name}</em>
        </Text>
        <Text size="small" tone="soft" tabular>
          {facts}
        </Text>
      </div>
      <Row wrap align="Stretch">
        {workout && onRide && row.activity === 'cycling' && (
          <Button data-track="ride" onClick={() => onRide(workout, row)}>
            <RideMark />
            Ride
          </Button>
        )}
        <ReplaceWithRide
          planned={row.name}
          rides={rides}
          variant="secondary"
          busy={replacing}
          failed={replaceError !== undefined}
          onReplace={(ride) => onReplace(row, ride)}
        />
        <Button variant="ghost" data-track="move" onClick={() => onMove(row)}>
          Move…
        </Button>
        <Button variant="ghost" data-track="skip" onClick={() => onSkip(row)}>
          Skip
        </Button>
        {workout && (
          <Button variant="ghost" data-track="details" onClick={() => onDetails(row, workout)}>
            Workout details ›
          </Button>
        )}
      </Row>
      {error && <FormAlert>{error}</FormAlert>}
    </Surface>
  )
}
