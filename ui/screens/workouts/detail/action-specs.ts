import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { workoutOwnerKind } from '#core/workouts/workout-owner.ts'
import type { DetailAction } from './detail-actions.ts'
import type { PlannedDetail, ScheduleActions } from './detail-props.ts'

export interface ActionSpec {
  readonly label: string
  /** What it does, for the menu. */
  readonly line?: string
  /** It needs all of the workout, which may still load. */
  readonly waits?: true
  readonly run: () => void
}

export type ActionSpecs = Partial<Readonly<Record<DetailAction, ActionSpec>>>

interface ActionContext {
  readonly workout: WorkoutSummary
  readonly planned?: PlannedDetail | undefined
  readonly schedule?: ScheduleActions | undefined
  /** Another workout is shown than the one that was opened. */
  readonly picked: boolean
  /** There are workouts like this one, and it can be changed. */
  readonly canVary: boolean
  readonly onCustomize: (() => void) | undefined
  readonly onTakePick: () => void
  readonly onSimilar: () => void
  readonly onAdd: () => void
}

/** What can be done with the workout now. */
export function actionSpecs(context: ActionContext): ActionSpecs {
  const { workout, planned, picked, canVary, onCustomize } = context
  const similar = canVary && {
    similar: {
      label: 'Similar rides…',
      line: 'Find a ride close to this one in length and effort.',
      waits: true,
      run: context.onSimilar,
    } as const,
  }
  if (picked) {
    return {
      ...(planned && { takePick: { label: 'Replace…', waits: true, run: context.onTakePick } }),
      ...similar,
    }
  }
  // of one that was brought in the editor makes a copy
  const isOwn = workoutOwnerKind(workout) === 'custom'
  return {
    ...replaceSpec(planned),
    ...scheduleSpecs(context.schedule, planned),
    ...similar,
    ...(onCustomize &&
      canVary && {
        customize: {
          label: isOwn ? 'Edit' : 'Customize',
          line: isOwn ? 'Change the steps.' : 'Make your own version. This one stays as it is.',
          run: onCustomize,
        },
      }),
    add: { label: 'Add to calendar…', line: 'Put it on another day as well.', run: context.onAdd },
  }
}

function replaceSpec(planned: PlannedDetail | undefined): ActionSpecs {
  const { rides: [ride] = [], onReplace } = planned?.replace ?? {}
  return ride && onReplace ? { replace: { label: 'Replace', run: () => onReplace(ride) } } : {}
}

function scheduleSpecs(actions: ScheduleActions = {}, planned?: PlannedDetail): ActionSpecs {
  const { onRestore, onMoveToToday, onMove, onSkip, onRemove } = actions
  return {
    ...(onRestore && { restore: { label: 'Restore', run: onRestore } }),
    ...(onMoveToToday && {
      moveToToday: { label: 'Move to today', line: 'Put it on today.', run: onMoveToToday },
    }),
    ...(onMove && { move: { label: 'Move…', line: 'Put it on another day.', run: onMove } }),
    ...(onSkip &&
      !onRestore && {
        skip: { label: 'Skip', line: 'It stays on today, marked Skipped.', run: onSkip },
      }),
    ...(onRemove && {
      remove: {
        label: 'Remove',
        line: planned?.row.scheduleId
          ? 'It comes off your calendar. The rest of your plan stays put.'
          : 'It comes off your calendar.',
        run: onRemove,
      },
    }),
  }
}
