import type { ReactNode } from 'react'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { Button } from '../../../kit/Button.tsx'
import { ReplaceWithRide } from '../../../parts/today/ReplaceWithRide.tsx'
import type { ActionSpec } from './action-specs.ts'
import type { DetailAction } from './detail-actions.ts'
import type { PlannedDetail } from './detail-props.ts'

/** One action as a button of its own; the one that lets a ride of the day count may ask which. */
export function ActionButton(props: {
  readonly action: DetailAction
  readonly spec: ActionSpec | undefined
  readonly filled: boolean
  readonly isLoaded: boolean
  readonly planned: PlannedDetail | undefined
  /** Of the planned workout. */
  readonly name: string
}) {
  const { action, spec, isLoaded, planned } = props
  const variant = props.filled ? 'primary' : 'secondary'
  if (action === 'replace' && planned?.replace) {
    const { rides, busy, error, onReplace } = planned.replace
    return (
      <ReplaceWithRide
        size="dialog"
        variant={variant}
        planned={props.name}
        rides={rides}
        busy={busy}
        failed={error !== undefined}
        label={replaceLabel(rides)}
        onReplace={onReplace}
      />
    )
  }
  return (
    spec && (
      <Button size="dialog" variant={variant} disabled={spec.waits && !isLoaded} onClick={spec.run}>
        {spec.label}
      </Button>
    )
  )
}

function replaceLabel([ride, ...others]: readonly Ride[]): ReactNode {
  if (others.length > 0) return 'Replace it'
  if (!ride?.workoutName) return 'Replace with this ride'
  return (
    <>
      Replace with <em>{ride.workoutName}</em>
    </>
  )
}
