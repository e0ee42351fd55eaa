import { CardChoice, type CardOption } from '../../../kit/form/CardChoice.tsx'

export type RidesFit = 'written' | 'shorter'

const choices: readonly CardOption<RidesFit>[] = [
  { value: 'written', title: 'Use the plan as written' },
  { value: 'shorter', title: 'Use shorter versions that fit' },
]

/** What becomes of rides that are longer than their day. */
export function FitChoice(props: { readonly value: RidesFit; readonly onChange: (value: RidesFit) => void }) {
  return <CardChoice {...props} size="compact" aria-label="Rides that don’t fit" options={choices} />
}
