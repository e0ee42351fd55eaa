import type { RecordKind } from '#account/database/columns.ts'

/** One handler for each call. What the page sends is unknown until the handler has checked it. */
export type Handlers<Calls> = {
  readonly [Call in keyof Calls]: Calls[Call] extends (...args: never) => infer Answer
    ? (...args: readonly unknown[]) => Promise<Answer> | Answer
    : never
}

export function parseWith<T>(kind: RecordKind<T>, value: unknown, refusal: string): T {
  const checked = kind.safeParse(value)
  if (!checked.success) throw new Error(refusal)
  return checked.data
}
