/*
 * Pins the wording of the FTP range for a single hard effort on 1 October, seen from 9 October.
 * The cases vary the days off, the efforts and the start of the counted period, since these choose
 * between the sentences.
 */
import { expect, it } from 'vitest'
import type { FtpEffort } from '../training/ftp/ftp-efforts.ts'
import { ftpRangeWords } from './ftp-range.ts'

const effort: FtpEffort = {
  rideId: 'ride_1',
  startedAt: '2026-10-01T10:00:00.000Z',
  localDate: '2026-10-01',
  method: 'hour',
  watts: 250,
}
const history = {
  value: 250,
  low: 240,
  high: 260,
  state: 'estimated',
  method: 'history_curve.v1',
  best: effort,
  newest: effort,
  from: '2026-08-20',
  evidenceCount: 1,
  ageDays: 8,
} as const

it('tells how the FTP range came about, and what a break took from it', () => {
  // `now` differs from the range in `history`, which shows which of the two a sentence quotes.
  const words = (daysOff: number, efforts = [effort], from = '2026-08-20') => {
    const now = { low: 233, high: 255, value: 244 }
    return ftpRangeWords(
      {
        ftp: {
          history: { ...history, from },
          now,
          daysOff,
          detraining: { low: 1, high: 1 },
          lately: { backOn: '', daysOff },
        },
        efforts,
      },
      '2026-10-09',
    )
  }
  // 20 August to 1 October is 42 days, enough for the six-week wording. Seven days off are still
  // passed over; the eighth brings in the present range.
  expect(words(7)).toBe(
    'Your hard efforts in the six weeks up to Thursday 1 October set your FTP range: 240 to 260 W. Efforts before that are left out, because fitness fades.',
  )
  expect(words(8)).toBe(
    'Your hard efforts in the six weeks up to Thursday 1 October set your FTP range at 240 to 260 W; efforts before that are left out, because fitness fades. You’ve had time off since, so it is about 233 to 255 W now.',
  )
  expect(words(7, [])).toBeUndefined()
  // after a break, and by a ramp test
  expect(words(7, [effort], '2026-09-20')).toContain('Your hard efforts since Sunday 20 September set')
  // The period starts on the day of the test, which is also the newest effort, so the text speaks
  // of one effort and the reason changes from fading fitness to the test.
  expect(words(7, [{ ...effort, method: 'ramp_test' }], '2026-10-01')).toBe(
    'Your hard effort on Thursday 1 October set your FTP range: 240 to 260 W. Efforts before that are left out, because a ramp test says what you can do now.',
  )
})
