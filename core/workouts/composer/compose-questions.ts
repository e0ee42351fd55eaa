import type { KnownWorkoutKind } from './workout-kinds.ts'

export type RaceShape = 'surges' | 'overunders' | 'onoffs' | 'steady'
export type GuessedField = 'kind' | 'shape' | 'count' | 'length' | 'intensity' | 'recovery'

/** Ways to a shorter workout: fewer or shorter efforts, the first sets only, or a share of each set. */
export type ShorterOption =
  | { readonly totalSeconds: number; readonly count: number; readonly seconds: number }
  | { readonly totalSeconds: number; readonly count: number; readonly of: number }
  | { readonly totalSeconds: number; readonly fraction: number; readonly seconds: number }
  | { readonly totalSeconds: number }

/** What the options of each question carry beside their value. */
type OptionFields = {
  readonly kind: {
    readonly kind: KnownWorkoutKind
    readonly count: number
    readonly seconds: number
    readonly pct: number
  }
  readonly shape: { readonly shape: RaceShape }
  readonly count: { readonly count: number }
  readonly intensity: { readonly pct: number }
  readonly length: { readonly seconds: number }
  readonly recovery: { readonly seconds: number }
  readonly ramp: { readonly seconds: number; readonly fromPct: number }
  readonly rampRecovery: { readonly seconds: number }
  readonly overunder: { readonly underSeconds: number; readonly overSeconds: number }
  readonly overunderPower: { readonly underPct: number; readonly overPct: number }
  readonly overunderLength: { readonly seconds: number }
  readonly setsOrOne: object
  readonly shorter: ShorterOption
}
type Ask = keyof OptionFields
export type OptionOf<A extends Ask> = { readonly value: string } & OptionFields[A]

type Questions = {
  readonly [A in Ask]: {
    readonly id: string
    readonly ask: A
    /** The first one stands until the rider picks another. */
    readonly options: readonly OptionOf<A>[]
    readonly more?: readonly OptionOf<A>[]
    readonly count?: number
    readonly totalSeconds?: number
    readonly effortSeconds?: number
  }
}
export type ComposeQuestion = Questions[Ask]
/** The value of the chosen option by the question's id. */
export type ComposeAnswers = Readonly<Record<string, string>>

export type Asking = {
  /** The rider's answer, or else the first option, which then counts as guessed. */
  readonly ask: <A extends Ask>(
    question: Questions[A] & { readonly ask: A },
    field?: GuessedField,
  ) => OptionOf<A>
  readonly guess: (field: GuessedField) => void
  readonly questions: () => readonly ComposeQuestion[]
  readonly guessed: () => readonly GuessedField[]
}

const shownQuestions = 4
const fieldOrder: readonly GuessedField[] = ['kind', 'shape', 'count', 'length', 'intensity', 'recovery']

export function createAsking(answers: ComposeAnswers): Asking {
  const asked = new Map<string, ComposeQuestion>()
  const guessed = new Set<GuessedField>()
  return {
    ask<A extends Ask>(question: Questions[A], field?: GuessedField): OptionOf<A> {
      if (!asked.has(question.id)) asked.set(question.id, question)
      const answer = [...question.options, ...(question.more ?? [])].find(
        (option) => option.value === answers[question.id],
      )
      if (!answer && field) guessed.add(field)
      return answer ?? question.options[0]!
    },
    guess: (field) => void guessed.add(field),
    questions: () => [...asked.values()].slice(0, shownQuestions),
    guessed: () => fieldOrder.filter((field) => guessed.has(field)),
  }
}
