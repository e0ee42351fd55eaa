import type { HeldTarget } from '#core/training/heart/held-heart-target.ts'
import type { Ride } from '#platform/ride/ride-controller.ts'
import { Segmented } from '../../kit/form/Segmented.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { Stepper } from './Stepper.tsx'

interface HeldTargetChoiceProps {
  readonly ride: Ride
  readonly target: HeldTarget
}

/** Where in heart-rate zone 2 the rider wants to be held, and how far they may stray from there. */
export function HeldTargetChoice({ ride, target }: HeldTargetChoiceProps) {
  const operations = useOperations()
  const { choice, range, widths } = target
  const index = widths.findIndex(({ halfWidthBpm }) => halfWidthBpm === choice.halfWidthBpm)
  const keep = (setting: HeldTarget['choice']) =>
    void operations.run(
      { key: 'heldTarget', operation: 'saveHeldTarget', failure: "Couldn't save the setting" },
      () => ride.setHeldTarget(setting),
    )
  return (
    <>
      <Segmented
        label="Aim in heart-rate zone 2"
        value={choice.aim}
        options={[
          { value: 'middle', label: 'Middle' },
          { value: 'upper', label: 'Upper' },
        ]}
        onChange={(aim) => keep({ ...choice, aim })}
      />
      <Stepper
        labels={['Narrower range', 'Wider range']}
        value={`${range.fromBpm}–${range.toBpm}`}
        note={operations.errorOf('heldTarget') ?? 'bpm to stay in'}
        atMin={index === widths.length - 1}
        atMax={index === 0}
        onStep={(direction) => keep({ aim: choice.aim, ...widths[index - direction] })}
      />
    </>
  )
}
