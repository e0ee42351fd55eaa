import { Pencil } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { formatClock } from '#core/words/durations.ts'
import { Button } from '../../../kit/Button.tsx'
import { Chip } from '../../../kit/Chip.tsx'
import { RenameForm } from '../../../kit/form/RenameForm.tsx'
import { useAnswer } from '../../../kit/hooks/use-answer.ts'
import { IconButton } from '../../../kit/IconButton.tsx'
import { ScreenHead } from '../../../kit/Screen.tsx'
import { ScreenTitle } from '../../../kit/ScreenTitle.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { RideMark } from '../../../parts/marks/RideMark.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useStartRide } from '../../../parts/services/use-start-ride.ts'
import { useUnits } from '../../../parts/services/use-units.ts'
import { RideTestChip } from '../RideTestChip.tsx'
import { RideZone } from '../RideZone.tsx'
import { rideStartWords } from '../ride-words.ts'
import styles from './ReviewHead.module.css'
import type { RideInPlan } from './use-ride-in-plan.ts'

export const titleId = 'ride-summary-title'
const longestName = 1000

/** Which ride it was, and the way to ride its workout again. */
export function ReviewHead(props: {
  readonly ride: Ride
  /** The way back. */
  readonly back: ReactNode
  readonly plan: RideInPlan | 'arriving' | undefined
  readonly onRenamed: (name: string) => void
}) {
  const { ride, back, plan, onRenamed } = props
  const startRide = useStartRide()
  const { rides } = usePlatform()
  const { clock } = useUnits()
  const workout = useWorkoutOf(ride)
  const [isRenaming, setRenaming] = useState(false)
  const wasRenaming = useRef(false)
  const endRenaming = () => {
    wasRenaming.current = true
    setRenaming(false)
  }
  const title = rideTitle(ride)
  const heading = <ScreenTitle id={titleId}>{title}</ScreenTitle>
  return (
    <ScreenHead
      kicker={back}
      heading={
        isRenaming ? (
          <>
            <VisuallyHidden>{heading}</VisuallyHidden>
            <RenameForm
              inline
              initial={title}
              maxLength={longestName}
              onCancel={endRenaming}
              onSave={async (name) => {
                await rides.rename(ride.id, name)
                onRenamed(name)
                endRenaming()
              }}
            />
          </>
        ) : (
          <div className={styles.title} data-named={ride.workoutName !== undefined || undefined}>
            {heading}
            {ride.source && (
              <IconButton
                ref={(button) => {
                  if (wasRenaming.current) button?.focus()
                  wasRenaming.current = false
                }}
                label="Rename"
                title="Rename"
                variant="ghost"
                onClick={() => setRenaming(true)}
              >
                <Pencil size={18} aria-hidden="true" />
              </IconButton>
            )}
          </div>
        )
      }
      lead={
        <span className={styles.date}>
          <RideZone ride={ride} />
          <span>
            {rideStartWords(ride, clock)} · <b>{formatClock(ride.metrics.durationSeconds)}</b>
          </span>
          <RideTestChip test={ride.test && { kind: ride.test.kind }} />
          {plan === 'arriving' ? (
            <span className={styles.chipSpace} />
          ) : (
            plan?.chip && <Chip tone="solid">{plan.chip}</Chip>
          )}
        </span>
      }
      actions={
        workout &&
        startRide && (
          <Button variant="primary" size="large" onClick={() => startRide(workout)}>
            <RideMark />
            Ride now
          </Button>
        )
      }
    />
  )
}

/** Nothing for a free ride, and for a workout that is gone. */
function useWorkoutOf({ workoutId }: Ride): Workout | undefined {
  const { workouts } = usePlatform()
  return useAnswer(async () => (workoutId ? workouts.get(workoutId) : undefined), {
    failure: 'could not read the workout of a ride',
  })
}
