import type { OperationRunner } from '../../../kit/operations/use-operations.ts'

/** Every kind of action on the calendar, and where its failure is read. The notices stand in this order. */
const failurePlaces = {
  openPlanned: 'notice',
  status: 'notice',
  moveWorkout: 'notice',
  moveBreak: 'notice',
  usual: 'notice',
  respond: 'notice',
  why: 'notice',
  missed: 'notice',
  replace: 'besideRide',
  undo: 'besideUndo',
  undoChange: 'besideChange',
  load: 'inView',
} as const

export type CalendarAction = keyof typeof failurePlaces
export type CalendarOperations = OperationRunner<CalendarAction>

export const noticedActions = (Object.keys(failurePlaces) as CalendarAction[]).filter(
  (action) => failurePlaces[action] === 'notice',
)
