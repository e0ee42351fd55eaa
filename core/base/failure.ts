import { recordOf } from './unknown-values.ts'

/** What is told of a failure in a report: never more than this, whatever was thrown. */
export interface FailureDescription {
  readonly message: string
  /** The first line of the stack. */
  readonly where?: string
  readonly stack?: readonly string[]
  /** Names the server's request that failed. */
  readonly requestId?: string
}

const maxTextLength = 300
const maxStackLines = 20
const maxCauses = 5

export function describeFailure(failure: unknown, fallback: string): FailureDescription {
  const stack = stackLinesOf(failure)
  const requestId = findRequestId(failure)
  return {
    message: shortText(messageOf(failure)) || shortText(fallback) || 'Something failed with no message',
    ...(stack[0] ? { where: stack[0], stack } : {}),
    ...(requestId ? { requestId } : {}),
  }
}

/** The request id that the failure or one of its causes carries. */
export function findRequestId(failure: unknown): string | undefined {
  let carrier = recordOf(failure)
  for (let level = 0; carrier && level < maxCauses; level += 1) {
    if (typeof carrier.requestId === 'string' && carrier.requestId !== '') return carrier.requestId
    carrier = recordOf(carrier.cause)
  }
  return undefined
}

function messageOf(failure: unknown): string {
  if (failure instanceof Error) return String(failure.message)
  return typeof failure === 'string' ? failure : ''
}

function shortText(text: string): string {
  return text.trim().slice(0, maxTextLength)
}

function stackLinesOf(failure: unknown): string[] {
  if (!(failure instanceof Error)) return []
  const lines = String(failure.stack ?? '')
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '')
  // the message stands above the frames, and may run over several lines
  const firstFrame = lines.findIndex((line) => line.startsWith('at '))
  return lines
    .slice(Math.max(0, firstFrame), Math.max(0, firstFrame) + maxStackLines)
    .map((line) => line.slice(0, maxTextLength))
}
