import { expect, it } from 'vitest'
import { addDays, localMidnightIso } from '../base/days.ts'
import type { WellnessCorrection } from '../contract/records/goal-records.ts'
import type { Integration, WellnessDay } from '../contract/records/integration-records.ts'
import { type NightsData, storedNights } from '../nights/nights-data.ts'
import type { NightTracker } from '../nights/tracker-readings.ts'
import { nightNotInYet, todayNightLine } from './last-night.ts'

const today = '2026-10-07'
const at = (day: string, minutes: number) =>
  new Date(Date.parse(localMidnightIso(day)) + minutes * 60_000).toISOString()

/** Nights from `first` days back to `last`, each there at ten past seven. */
function nightsOf(provider: NightTracker, first: number, last: number, newest: Partial<WellnessDay> = {}) {
  return Array.from({ length: first - last + 1 }, (_, index): WellnessDay => {
    const day = addDays(today, -last - index)
    const arrived = at(day, 430)
    return {
      id: `wd_${provider}${index}`,
      provider,
      day,
      sleepSeconds: 28_800,
      hrvMs: index % 2 === 0 ? 50 : 51,
      createdAt: arrived,
      updatedAt: arrived,
      ...(index === 0 ? newest : {}),
    }
  })
}

function dataOf(
  nights: Partial<NightsData['nights']>,
  more: { readonly integrations?: readonly Integration[]; readonly wrong?: boolean } = {},
): NightsData {
  const { integrations, wrong = false } = more
  const mark: WellnessCorrection = {
    ...{ id: 'wcr_1', provider: 'oura', day: today, reason: 'other' },
    ...{ createdAt: at(today, 0), updatedAt: at(today, 0) },
  }
  const all = { eight_sleep: [], oura: [], sleep_number: [], ...nights }
  return { ...storedNights(all, wrong ? [mark] : [], []), ...(integrations ? { integrations } : {}) }
}

const connected = (provider: NightTracker): Integration => ({
  ...{ id: `int_${provider}`, provider, connectedAt: at(today, 0), autoUpload: false },
})

it('says how last night went, as far as it is here', () => {
  const oura = nightsOf('oura', 60, 0, { hrvMs: 60 })
  const pod = nightsOf('eight_sleep', 60, 1)
  const lineAt = (minutes: number, data: NightsData, rideToday = false) =>
    todayNightLine(data, { today, now: Date.parse(at(today, minutes)), clock: '24h' }, rideToday)?.text
  expect(lineAt(450, dataOf({ oura, eight_sleep: pod }))).toBe(
    'Only your ring’s night is in so far, with HRV about 18% over your usual; your Pod’s usually arrives by 07:15.',
  )
  expect(lineAt(500, dataOf({ oura, eight_sleep: pod }), true)).toBe(
    'Your ring had your HRV about 18% over your usual last night. Nothing changes on today’s ride.',
  )
  expect(lineAt(500, dataOf({ oura: nightsOf('oura', 60, 0, { sleepSeconds: 21_600, hrvMs: 60 }) }))).toBe(
    'You slept about 2 h 00 less than usual last night, and your HRV was about 18% over your usual.',
  )
  expect(lineAt(500, dataOf({ oura: nightsOf('oura', 8, 0, { sleepScore: 81.6 }) }))).toBe(
    'Ormelo’s still learning for 5 more days. Oura says 82, but take that with a grain of salt.',
  )
  expect(lineAt(500, dataOf({ oura, eight_sleep: pod }, { wrong: true }))).toBe(
    'No reading for last night: you marked this night wrong.',
  )
  expect(lineAt(500, dataOf({ oura: oura.slice(1) }))).toBeUndefined()
})

it('says which night is still awaited, and for how long', () => {
  const noticeAt = (minutes: number, data: NightsData) =>
    nightNotInYet(data, { today, now: Date.parse(at(today, minutes)), clock: '12h' })
  const oura = nightsOf('oura', 60, 1)
  const integrations = [connected('oura')]
  expect(noticeAt(450, dataOf({ oura }, { integrations }))).toEqual({
    title: 'No night from your ring yet.',
    words: 'It usually arrives by 7:15 AM.',
  })
  expect(noticeAt(510, dataOf({ oura }, { integrations }))?.words).toBe(
    'The last one came in yesterday. Opening Oura’s app usually gets it moving.',
  )
  expect(noticeAt(510, dataOf({}, { integrations: [connected('eight_sleep'), ...integrations] }))).toEqual({
    title: 'No night from your Pod and your ring yet.',
    words: 'Nothing has come in since you connected it. Opening their apps usually gets it moving.',
  })
  // nobody waits for a tracker that has long been silent, unless it is known to be connected
  expect(noticeAt(510, dataOf({ oura: nightsOf('oura', 60, 8) }))).toBeUndefined()
})
