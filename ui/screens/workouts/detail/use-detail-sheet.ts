import { type RefObject, useRef, useState } from 'react'
import type { RampTestLayout } from '#core/contract/records/checkpoint-records.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { detectRampTest } from '#core/training/fitness-tests/test-layouts.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import { type OperationRunner, useOperations } from '../../../kit/operations/use-operations.ts'
import { useDialogRecorder } from '../../../kit/usage/use-recorders.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { type RideBaseline, useRideBaseline } from '../before-riding/use-ride-baseline.ts'
import { type RideStarter, useRideStarter } from '../before-riding/use-ride-starter.ts'
import type { DetailQuestion, WorkoutDetailSheetProps } from './detail-props.ts'
import { type ShownWorkout, useShownWorkout } from './use-shown-workout.ts'

export const dialogName = 'workout-detail'

/** Where the sheet stands: which workout it shows, how, and what may be done with it. */
export interface DetailSheet {
  readonly shown: ShownWorkout
  readonly operations: OperationRunner
  readonly rider: RideBaseline
  readonly ramp: RampTestLayout | undefined
  readonly view: 'detail' | 'similar'
  readonly headingRef: RefObject<HTMLHeadingElement | null>
  /** Another workout is shown than the one that the sheet was opened for. */
  readonly picked: boolean
  /** The name of the one it was opened for. */
  readonly firstName: string
  readonly canRide: boolean
  /** There are workouts like this one, and it can be changed. */
  readonly canVary: boolean
  readonly question: DetailQuestion | undefined
  readonly rideStarter: RideStarter
  /** The picked workout is about to take the planned one's place. */
  readonly replacing: 'no' | 'alone' | 'toRide'
  readonly askToReplace: (replacing: DetailSheet['replacing']) => void
  readonly showSimilar: () => void
  readonly leaveSimilar: () => void
  readonly pickSimilar: (workout: WorkoutSummary) => void
}

export function useDetailSheet(props: WorkoutDetailSheetProps): DetailSheet {
  const { workout: opened, planned, onRide, initialView = 'detail' } = props
  const { baseline, week } = usePlatform()
  const operations = useOperations()
  const recordView = useDialogRecorder(dialogName)
  const headingRef = useRef<HTMLHeadingElement>(null)
  const shown = useShownWorkout(opened, operations)
  const rider = { ...useRideBaseline(), ftpWatts: props.ftpWatts }
  const [view, setView] = useState(initialView)
  const [replacing, askToReplace] = useState<DetailSheet['replacing']>('no')

  const { workout, loaded } = shown
  const isOtherLength =
    workout.familyId !== undefined && workout.familyId === opened.familyId && workout.lengths !== undefined
  const picked = workout.id !== opened.id && (planned !== undefined || !isOtherLength)

  const rideStarter = useRideStarter({
    isHeartTest: workout.test === 'heart',
    hasMaxHeartRate: rider.maxHeartRateBpm !== undefined,
    saveMaxHeartRate: baseline.setOwnMaxHr,
    start() {
      if (!loaded) return
      if (planned && picked) {
        askToReplace('toRide')
        return
      }
      if (planned) logFitAction(week, planned.row.id, planned.fit, 'ridden_anyway')
      onRide?.(loaded)
    },
  })
  const show = (next: DetailSheet['view'], workoutId = workout.id) => {
    setView(next)
    recordView(next === 'similar' ? next : undefined, { workoutId })
    headingRef.current?.focus()
  }

  return {
    shown,
    operations,
    rider,
    ramp: workout.test === 'ramp' ? detectRampTest(workout.steps) : undefined,
    view,
    headingRef,
    picked,
    firstName: shown.newName ?? planned?.row.name ?? opened.name,
    canRide: onRide !== undefined && !props.pastDay && !props.adding && props.notToday === undefined,
    canVary: !props.settled && !workout.test && workout.steps.some((step) => step.kind !== 'free'),
    question: view === 'similar' || picked ? undefined : props.question,
    rideStarter,
    replacing,
    askToReplace,
    showSimilar: () => show('similar'),
    leaveSimilar() {
      if (initialView === 'similar' && !picked) props.onClose()
      else show('detail')
    },
    pickSimilar(workout) {
      shown.pick(workout)
      show('detail', workout.id)
    },
  }
}
