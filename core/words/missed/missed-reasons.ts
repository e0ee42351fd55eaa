/** Why a ride was missed, as the rider said it. */
export const missedReasonWords = {
  busy: 'busy',
  tired: 'too tired',
  ill: 'ill',
  injured: 'injured',
  away: 'away',
  other: 'something else',
} as const
