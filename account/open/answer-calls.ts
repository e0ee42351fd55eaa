import type { CallsOf, CallTable } from '#core/contract/call-table.ts'
import { type CallInputs, callInputs } from '#core/contract/inputs/call-inputs.ts'

/** One handler for each call. What the page sends is unknown until it was read. */
export type Handlers<Calls> = {
  readonly [Channel in keyof Calls]: Calls[Channel] extends (...args: never) => infer Answer
    ? (...args: readonly unknown[]) => Promise<Answer> | Answer
    : never
}

/** For each area of the calls, a service whose operations answer the calls of the same names. */
export type ServicesOf<Calls> = {
  readonly [Area in AreaOf<keyof Calls>]: {
    readonly [Channel in keyof Calls as Channel extends `${Area}:${infer Name}`
      ? Name
      : never]: Calls[Channel] extends (...args: infer Arguments) => infer Answer
      ? (...args: Arguments) => Promise<Answer> | Answer
      : never
  }
}
type AreaOf<Channel> = Channel extends `${infer Area}:${string}` ? Area : never

type Operations = Readonly<Record<string, (...args: readonly unknown[]) => unknown>>

/** Leads every call of the table to its service, once its arguments were read. */
export function answerCalls<Table extends CallTable>(
  table: Table,
  services: ServicesOf<CallsOf<Table>>,
): Handlers<CallsOf<Table>> {
  const handlers = Object.entries(table).map(([channel, { takes }]) => {
    const [area, name] = channel.split(':') as [keyof typeof services, string]
    const service = services[area] as Operations
    return [
      channel,
      (...args: readonly unknown[]) => service[name]!(...takes.map((input, at) => read(input, args[at]))),
    ]
  })
  return Object.fromEntries(handlers)
}

function read(input: string, value: unknown): unknown {
  const isOptional = input.endsWith('?')
  if (isOptional && (value === undefined || value === null)) return undefined
  return callInputs[(isOptional ? input.slice(0, -1) : input) as keyof CallInputs](value)
}
