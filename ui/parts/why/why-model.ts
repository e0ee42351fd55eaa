import type { ReactNode } from 'react'

/** All that Ormelo has to say about one suggestion, question or number. */
export interface WhyModel {
  readonly title?: string
  /** What is explained and when, such as "a question, Tuesday". */
  readonly about?: string
  readonly saw: {
    readonly label?: string
    readonly head: readonly string[]
    /** The first cell of each row is its date. */
    readonly rows: readonly (readonly ReactNode[])[]
    /** How to correct what was seen. */
    readonly fix?: ReactNode
    readonly working?: ReactNode
    readonly workingLead?: string
  }
  readonly rule?: {
    readonly says: ReactNode
    readonly more?: string | readonly string[]
    readonly studies?: readonly Study[]
  }
  /** It explains a number rather than a suggestion. */
  readonly number?: true
  readonly suggests?: ReactNode
  readonly decide?: ReactNode
  readonly learns?: ReactNode
  readonly tryIt?: TryItExamples
}

export interface Study {
  readonly cite: string
  readonly title: string
  readonly journal: string
  readonly url: string
}

export interface TryItExamples {
  readonly about: string
  readonly scenarios: readonly { readonly if: string; readonly then: string }[]
}
