import type { CallInputs } from './inputs/call-inputs.ts'

/** One call: `takes` names the inputs that it is made with, a `?` after the name stands for one that may be left out. */
export interface Call<Takes extends readonly InputName[] = readonly InputName[], Answer = unknown> {
  readonly takes: Takes
  readonly answer: AnswerOf<Answer>
}

/** The type of what a call answers, and what stands for it where no account is open. */
export interface AnswerOf<T> {
  readonly withoutAccount?: T
}

export type InputName = keyof CallInputs | `${keyof CallInputs}?`
export type CallTable = Readonly<Record<`${string}:${string}`, Call>>

/** The calls of a table as the functions that they are for the page. */
export type CallsOf<Table extends CallTable> = {
  readonly [Channel in keyof Table]: Table[Channel] extends Call<infer Takes, infer Answer>
    ? (...args: ArgumentsOf<Takes>) => Answer
    : never
}

type ArgumentsOf<Takes extends readonly InputName[]> = Takes extends readonly [
  infer First extends InputName,
  ...infer Rest extends readonly InputName[],
]
  ? First extends keyof CallInputs
    ? [value: CallInputs[First], ...ArgumentsOf<Rest>]
    : First extends `${infer Name extends keyof CallInputs}?`
      ? [value?: CallInputs[Name], ...ArgumentsOf<Rest>]
      : never
  : []

export function answer<T>(known: AnswerOf<T> = {}): AnswerOf<T> {
  return known
}

export function call<const Takes extends readonly InputName[], Answer>(
  takes: Takes,
  answers: AnswerOf<Answer>,
): Call<Takes, Answer> {
  return { takes, answer: answers }
}
