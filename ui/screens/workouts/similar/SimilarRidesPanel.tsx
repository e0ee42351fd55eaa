import { useState } from 'react'
import type { SimilarRequest, SimilarWorkouts, WorkoutSummary } from '#core/contract/records/library-views.ts'
import { Button } from '../../../kit/Button.tsx'
import { EmptyState } from '../../../kit/EmptyState.tsx'
import { ButtonChoice } from '../../../kit/form/ButtonChoice.tsx'
import { useLatestRequest } from '../../../kit/hooks/use-latest-request.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { Stack } from '../../../kit/Layout.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { SimilarRideRow } from './SimilarRideRow.tsx'
import styles from './SimilarRidesPanel.module.css'
import { type DaySlot, orderBySlotFit } from './similarity-words.ts'

interface SimilarRidesPanelProps {
  readonly reference: WorkoutSummary
  readonly initialLength?: Choice['length']
  readonly slot?: DaySlot
  readonly onPick: (workout: WorkoutSummary) => void
  readonly onCancel: () => void
}

type Choice = Pick<SimilarRequest, 'length' | 'effort'>

const lengths = [
  { value: 'shorter', label: 'Shorter' },
  { value: 'same', label: 'Same' },
  { value: 'longer', label: 'Longer' },
] as const
const efforts = [
  { value: 'easier', label: 'Easier' },
  { value: 'same', label: 'Same' },
  { value: 'harder', label: 'Harder' },
] as const
const failure = 'Couldn’t find similar rides'

/** Workouts close to one, in the direction that the rider chooses. */
export function SimilarRidesPanel({
  reference,
  initialLength = 'same',
  slot,
  onPick,
  onCancel,
}: SimilarRidesPanelProps) {
  const { workouts } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  const [choice, setChoice] = useState<Choice>({ length: initialLength, effort: 'same' })
  const [found, setFound] = useState<SimilarWorkouts & { readonly choice: Choice }>()
  const beginRequest = useLatestRequest()

  const search = async (wanted: Choice) => {
    setChoice(wanted)
    const stale = beginRequest()
    const result = await run({ key: 'similar', operation: 'similarWorkouts', failure, stale }, () =>
      workouts.similar({ workoutId: reference.id, ...wanted, ...(slot ? { maxSeconds: slot.seconds } : {}) }),
    )
    if (result.ok && !stale()) setFound({ ...result.value, choice: wanted })
  }
  useMountEffect(() => {
    void search(choice)
  })

  const error = errorOf('similar')
  return (
    <Stack gap={4}>
      <div className={styles.choices}>
        <ButtonChoice
          label="Length"
          value={choice.length}
          options={lengths}
          onChange={(length) => search({ ...choice, length })}
        />
        <ButtonChoice
          label="Effort"
          value={choice.effort}
          options={efforts}
          onChange={(effort) => search({ ...choice, effort })}
        />
      </div>
      <div aria-busy={isPending('similar')} className={styles.results}>
        {error ? (
          <FailedNotice failure={failure} error={error} onRetry={() => search(choice)} />
        ) : !found ? (
          <LoadingLine>Finding similar rides…</LoadingLine>
        ) : found.items.length === 0 ? (
          <EmptyState title="Nothing close enough" headingLevel={3}>
            No workout in your library is {directionWords(found.choice)} this one. Try another length or
            effort.
          </EmptyState>
        ) : (
          <>
            <ul aria-label="Similar rides">
              {orderBySlotFit(found.items, slot).map((workout) => (
                <SimilarRideRow
                  key={workout.id}
                  workout={workout}
                  reference={reference}
                  slot={slot}
                  onPick={onPick}
                />
              ))}
            </ul>
            {found.widened && (
              <p className={styles.quiet}>Only a few were close, so these reach a little further.</p>
            )}
          </>
        )}
      </div>
      <div>
        <Button variant="ghost" flush="start" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </Stack>
  )
}

/** `close to`, `shorter than` or `both shorter and easier than` */
function directionWords({ length, effort }: Choice): string {
  const asked = [length, effort].filter((direction) => direction !== 'same')
  if (asked.length === 0) return 'close to'
  return `${asked.length === 2 ? 'both ' : ''}${asked.join(' and ')} than`
}
