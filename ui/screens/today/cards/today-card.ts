import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import type { Study } from '../../../parts/why/why-model.ts'

/** Something worth knowing that stands at the foot of Today. */
export interface TodayCardItem {
  /** Kept with the rider's settings: it never changes. */
  readonly id: string
  readonly kind: 'teach' | 'know'
  readonly title: string
  readonly line: string
  readonly picture: CardPicture
  /** Only where rides are possible, or where the ride graph has its view menu. */
  readonly needs?: 'ride' | 'graphView'
  readonly paragraphs: readonly CardParagraph[]
  readonly keys?: readonly KeyGroup[]
}

export type CardPicture =
  | { readonly kind: 'profile'; readonly steps: readonly WorkoutStep[] }
  | { readonly kind: 'viewMenu' }
  | { readonly kind: 'cadenceAlert' }

interface CardParagraph {
  readonly text: string
  /** What the paragraph rests on. */
  readonly study?: Study
}

export interface KeyGroup {
  /** Where the keys work. */
  readonly where: string
  readonly needs?: 'ride'
  readonly rows: readonly { readonly keys: readonly string[]; readonly does: string }[]
}

export const todayCardKindWords: Readonly<Record<TodayCardItem['kind'], string>> = {
  teach: 'Explained',
  know: 'Did you know',
}
