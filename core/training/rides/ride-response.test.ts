import { expect, it } from 'vitest'
import { mergeRideResponse, newestResponse } from './ride-response.ts'

it('answers that two places gave to one ride are all kept, and the last word holds', () => {
  const [first, second, third] = ['10', '11', '12'].map((hour) => `2026-10-07T${hour}:00:00.000Z` as const)
  const inReview = mergeRideResponse(undefined, { legs: 'heavy' }, { now: first!, later: true })
  expect(newestResponse(inReview, undefined)).toBe(inReview)
  const onToday = mergeRideResponse(inReview, { rpe: 4 }, { now: second!, later: true })
  const corrected = mergeRideResponse(inReview, { legs: 'normal' }, { now: third!, later: true })
  const both = { answeredAt: first, editedAt: third, rpe: 4, legs: 'normal' }
  expect([newestResponse(onToday, corrected), newestResponse(corrected, onToday)]).toEqual([both, both])
})
