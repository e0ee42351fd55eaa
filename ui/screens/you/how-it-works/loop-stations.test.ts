import { expect, it } from 'vitest'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { loopStations } from './loop-stations.ts'

const times = { createdAt: '2026-10-01T10:00:00.000Z', updatedAt: '2026-10-01T10:00:00.000Z' } as const
const plan: PlanSchedule = {
  id: 'ps_1',
  planId: 'pln_1',
  planName: 'Base',
  startDate: '2026-10-05',
  weekdays: [0, 2, 4],
  weekCount: 2,
  ...times,
}
const newRider = { athlete: { ftpWatts: 200 }, ftpRange: undefined, plan: undefined, answeredAt: [] }

it('tells a rider where they stand', () => {
  const standing = (facts: Partial<Parameters<typeof loopStations>[0]>) => {
    const stations = loopStations({ ...newRider, today: '2026-10-07', ...facts })
    return [stations.find(({ isHere }) => isHere)?.name, ...stations.map(({ detail }) => detail)]
  }
  const [listen, show] = ['how each ride felt', 'what changed, after a test']
  const noPlan = ['no plan yet', 'any ride', listen, 'when Ormelo suggests', show]
  const withPlan = ['your plan, to Sun 18 Oct', 'the next planned ride', listen]

  expect(standing({})).toEqual(['Measure', 'your FTP, not set yet', ...noPlan])
  expect(standing({ ftpRange: { low: 180, high: 205 } })).toEqual(['Plan', 'FTP 180 to 205 W', ...noPlan])
  const athlete = { ftpWatts: 250, ftpSetAt: '2026-10-06T10:00:00.000Z' } as const
  const answeredAt = ['2026-10-06T10:00:00.000Z', '2026-10-02T10:00:00.000Z'] as const
  const set = 'FTP 250 W, set Tue 6 Oct'
  const answers = '2 answers, the last Tue 6 Oct'
  expect(standing({ athlete, plan, answeredAt })).toEqual(['Ride', set, ...withPlan, answers, show])
  expect(standing({ plan, isPaused: true })).toContain('your plan waits until you’re back')
  // it still counts as active for a while
  expect(standing({ athlete, plan, today: '2026-10-20' })).toEqual(['Plan', set, ...noPlan])
})
