import { expect, it } from 'vitest'
import { type FtpReport, ftpQuestionKind, ftpQuestionLead } from './ftp-question.ts'
import { ftpQuestionWords } from './ftp-question-words.ts'

const today = '2026-10-07'
const site = { source: 'zwift', readAt: '2026-10-01T08:00:00.000Z' } as const
const felt = { localDate: today, durationSeconds: 2700, weightedPowerWatts: 150, expected: 3 }
const proposal = {
  low: 250,
  high: 266,
  currentWatts: 240,
  riderSet: true,
  proposedWatts: 260,
  basis: 'middle',
  from: {
    rideId: 'ride_1',
    startedAt: '2026-10-05T08:00:00.000Z',
    localDate: '2026-10-05',
    method: 'ramp_test',
    watts: 258,
  },
  change: 260 / 240 - 1,
} as const satisfies FtpReport['proposal']

const cases: readonly [Partial<FtpReport>, string, string, string][] = [
  [
    { siteOffer: { ...site, ftpWatts: 250, weightKg: 71.5 }, proposal },
    'Zwift has you at 250 W and 71.5 kg. Use them here?',
    'Use them',
    'Not now',
  ],
  [
    { siteOffer: { ...site, weightKg: 70 } },
    'Zwift has your weight as 70.0 kg. Use it here?',
    'Use it',
    'Not now',
  ],
  [
    { proposal },
    'From the ramp test on Monday, your FTP looks like 250 to 266 W; you have 240 W. Use 260 W? Every target goes up about 8%.',
    'Use 260 W',
    'Keep 240 W',
  ],
  [
    { proposal: { ...proposal, riderSet: false } },
    'From the ramp test on Monday, your FTP looks like 250 to 266 W. Use 260 W? Every target uses it: an easy ride at 145 to 170 W.',
    'Use 260 W',
    'Not now',
  ],
  [
    {
      provisional: {
        direction: 'raise',
        currentWatts: 200,
        proposedWatts: 215,
        expected: 3,
        rides: [1, 2, 1].map((rpe, index) => ({ ...felt, rpe, rideId: `ride_${index}` })),
      },
    },
    'Your three rides this week felt easier than Ormelo expected: you said Easy, Moderate and Easy, not Hard. Raise your FTP to 215 W?',
    'Use 215 W',
    'Not now',
  ],
]

it.each(cases)('asks about another FTP: %j', (fields, say, use, keep) => {
  const report: FtpReport = { efforts: [], ...fields }
  const kind = ftpQuestionKind(report)!
  expect(ftpQuestionWords(report, kind, today)).toMatchObject({ say, use, keep })
})

it('tells a weight in the rider’s own unit', () => {
  const report: FtpReport = { efforts: [], siteOffer: { ...site, weightKg: 70 } }
  const { say } = ftpQuestionWords(report, 'site', today, { weightUnit: 'lb' })!
  expect(say).toBe('Zwift has your weight as 154 lb. Use it here?')
})

it('says of every one but a weight that it would change today’s targets', () => {
  const leads = cases.map(([fields]) => {
    const report: FtpReport = { efforts: [], ...fields }
    return ftpQuestionLead(report, ftpQuestionKind(report)!)
  })
  expect(leads.map((lead) => lead?.endsWith('today’s targets. Answer below before you ride.'))).toEqual([
    true,
    undefined,
    true,
    true,
    true,
  ])
})
