import { expect, it } from 'vitest'
import { firstFeelFtpProposal } from '../ftp/first-feel-ftp.ts'
import { effortForRpe, expectedRpe, expectedRpeValue, feelFromRpe, rpeFromFeel } from './ride-feel.ts'

it('how hard a ride should feel, by its effort and length', () => {
  const ride = { test: false, ftpWatts: 250, weightedPowerWatts: 200, durationSeconds: 3600 }
  const cases: [Partial<typeof ride>, number | undefined, number | undefined][] = [
    [{}, 2.833, 3],
    [{ durationSeconds: 3 * 3600 }, 3.583, 4],
    [{ durationSeconds: 1800 }, 2.633, 3],
    [{ durationSeconds: 599 }, undefined, undefined],
    [{ weightedPowerWatts: 325 }, 5, 5],
    [{ weightedPowerWatts: 325, durationSeconds: 900 }, 4.75, 5],
    [{ weightedPowerWatts: 100, durationSeconds: 900 }, 1, 1],
    [{ test: true }, undefined, undefined],
    [{ ftpWatts: 0 }, undefined, undefined],
  ]
  for (const [more, value, whole] of cases) {
    const given = { ...ride, ...more }
    const expected = expectedRpeValue(given)
    expect(expected && Number(expected.toFixed(3)), JSON.stringify(more)).toBe(value)
    expect(expectedRpe(given)).toBe(whole)
  }
  expect([1, 3, 4.5, 5].map((rpe) => effortForRpe(rpe, 3600))).toEqual([
    0.55,
    0.83,
    expect.closeTo(1.055, 9),
    1.15,
  ])
  expect([0, 3, 4.5, 7].map(feelFromRpe)).toEqual(['easy', 'hard', 'all_out', 'all_out'])
  expect(rpeFromFeel('very_hard')).toBe(4)
})

it('a first ride that felt too hard lowers the FTP', () => {
  const ride = { feel: 3, setFrom: 200, range: { low: 180, high: 190 } }
  expect(firstFeelFtpProposal({ ...ride, door: 'new' })).toEqual({
    direction: 'lower',
    to: 170,
    range: { low: 170, high: 200, value: 185 },
    scale: 0.85,
  })
  expect(firstFeelFtpProposal({ ...ride, door: 'new', feel: 2 })).toBeUndefined()
  expect(firstFeelFtpProposal({ ...ride, door: 'number' })).toBeUndefined()
  expect(firstFeelFtpProposal({ ...ride, feel: 4 })?.to).toBe(190)
  expect([5, 0].map((setFrom) => firstFeelFtpProposal({ ...ride, door: 'new', setFrom }))).toEqual([
    undefined,
    undefined,
  ])
})
