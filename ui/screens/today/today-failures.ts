import type { OperationRunner } from '../../kit/operations/use-operations.ts'

export const savingFailure = 'Couldn’t save your answer'
export const moveFailure = 'Couldn’t move this workout'

/** The actions whose failures stand over the board, in this order, and how each notice is titled. */
export const boardFailures = {
  respond: savingFailure,
  moveToToday: moveFailure,
  felt: savingFailure,
  missed: savingFailure,
} as const

export type BoardAction = keyof typeof boardFailures
/** The others are shown beside their buttons. */
export type TodayAction = BoardAction | 'replace' | 'skipToday' | 'undo'
export type TodayOperations = OperationRunner<TodayAction>
