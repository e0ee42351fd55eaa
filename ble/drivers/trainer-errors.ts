import { FtmsOpcode, FtmsResult } from '../gatt/ftms-control-point.ts'
import { RiderError } from '../rider-error.ts'
import { ControlPointClosedError } from './control-point-client.ts'

/** The trainer refused a command, or cannot carry it out at all. */
export class TrainerCommandError extends RiderError {
  override readonly name: string = 'TrainerCommandError'
  readonly opcode: number | undefined
  readonly result: number | undefined

  constructor(message: string, opcode?: number, result?: number) {
    super(message)
    this.opcode = opcode
    this.result = result
  }
}

export class ControlTakenBackError extends TrainerCommandError {
  override readonly name = 'ControlTakenBackError'

  constructor(message = 'The trainer took control back while it was being set up.') {
    super(message, FtmsOpcode.RequestControl, FtmsResult.ControlNotPermitted)
  }
}

export class ControlReleasedError extends Error {
  override readonly name = 'ControlReleasedError'

  constructor() {
    super('The trainer was released before the command finished.')
  }
}

/** Failures that this side caused itself: they say nothing about the trainer. */
export function isAbandoned(error: unknown): boolean {
  return error instanceof ControlReleasedError || error instanceof ControlPointClosedError
}
