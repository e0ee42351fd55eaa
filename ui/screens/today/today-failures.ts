import type { OperationRunner } from '../../kit/operations/use-operations.ts'
import type { PlannedRideAction } from '../../parts/planned-rides/use-planned-rides.ts'

export const savingFailure = 'Couldn’t save your answer'
export const moveFailure = 'Couldn’t move this workout'

/** The actions whose failures stand over the board, in this order, and how each notice is titled. */
export const boardFailures = {
  respond: savingFailure,
  moveWorkout: moveFailure,
  felt: savingFailure,
  missed: savingFailure,
} as const

export type BoardAction = keyof typeof boardFailures
/** The others are shown beside their buttons. */
export type TodayAction = BoardAction | PlannedRideAction
export type TodayOperations = OperationRunner<TodayAction>
