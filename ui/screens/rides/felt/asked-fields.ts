import type { RideResponse } from '#core/contract/records/ride-records.ts'
import type { FeltField } from '#core/words/felt.ts'

/** What there is to ask about a ride. */
export interface FeltAsked {
  readonly askHowHard?: boolean
  readonly endedEarly?: boolean
  readonly turnedDown?: boolean
}

/** The questions in their order. A rider who stopped because they are sick is asked nothing else. */
export function askedFields(
  { askHowHard = true, endedEarly = false, turnedDown = false }: FeltAsked,
  response: RideResponse | undefined,
): readonly FeltField[] {
  if (endedEarly && response?.endedWhy === 'sick') return ['endedWhy']
  const isAsked = { endedWhy: endedEarly, turnedDownWhy: turnedDown, rpe: askHowHard, legs: true, room: true }
  return (Object.keys(isAsked) as FeltField[]).filter((field) => isAsked[field])
}
