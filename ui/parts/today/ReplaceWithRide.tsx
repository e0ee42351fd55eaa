import type { ReactNode } from 'react'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { formatShortDuration } from '#core/words/durations.ts'
import { rideShortWords } from '#core/words/rides.ts'
import { Button, type ButtonProps } from '../../kit/Button.tsx'
import { MenuButton } from '../../kit/menu/MenuButton.tsx'
import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'

type RiddenInstead = Pick<Ride, 'id' | 'workoutName' | 'metrics' | 'source'>

interface ReplaceWithRideProps<R extends RiddenInstead>
  extends Pick<ButtonProps, 'variant' | 'size' | 'className'> {
  /** The name of the planned ride. */
  readonly planned: string
  readonly rides: readonly R[]
  readonly busy?: boolean
  readonly failed?: boolean
  readonly label?: ReactNode
  readonly onReplace: (ride: R) => void
}

/** Lets a ride of the day count for the planned one. */
export function ReplaceWithRide<R extends RiddenInstead>({
  planned,
  rides,
  busy = false,
  failed = false,
  label = 'Replace it',
  variant = 'ghost',
  onReplace,
  ...look
}: ReplaceWithRideProps<R>) {
  const [ride, ...others] = rides
  if (!ride) return null
  const words = failed ? 'Try again' : label
  if (others.length === 0) {
    return (
      <Button
        {...look}
        variant={variant}
        loading={busy}
        data-track="replace-ride"
        data-track-id={ride.id}
        onClick={() => onReplace(ride)}
      >
        <span>
          {words}
          <VisuallyHidden>
            : {planned} with {ride.workoutName ?? rideShortWords(ride)}
          </VisuallyHidden>
        </span>
      </Button>
    )
  }
  return (
    <MenuButton
      {...look}
      variant={variant}
      label={words}
      ariaLabel={`${failed ? 'Try again' : 'Replace it'}: ${planned}`}
      track="replace-ride"
      items={rides.map((choice) => ({
        key: choice.id,
        name: choice.workoutName ?? rideShortWords(choice),
        ...(choice.workoutName ? { line: formatShortDuration(choice.metrics.durationSeconds) } : {}),
        disabled: busy,
        track: 'replace-with-ride',
        trackId: choice.id,
        onSelect: () => onReplace(choice),
      }))}
    />
  )
}
