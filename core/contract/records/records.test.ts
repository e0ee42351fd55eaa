import { expect, it } from 'vitest'
import { ActivityBatch, ProblemReport } from './activity-records.ts'
import { AthleteUpdate, OnboardingState, RuleEvent, ServerAthlete, WeekSlot } from './athlete-records.ts'
import { checkRecord, formatIssues } from './check-record.ts'
import { DescribedWorkout, WorkoutDescription } from './described-workout-records.ts'
import { DayVerdict } from './estimate-records.ts'
import { clockTime, day, email, instant, type Kind } from './fields.ts'
import { Anchor, BendRequest, ChangeOp } from './goal-records.ts'
import { EightSleepSignIn, WellnessDay } from './integration-records.ts'
import { Ride, RideStart, RidesQuery, RideToPush, RideWithSamples } from './ride-records.ts'
import { EmailSignInFinish, Registration } from './sign-in-records.ts'
import { PullPage, PullQuery, PushBody } from './sync-records.ts'
import { WaitlistSignup } from './waitlist-records.ts'
import { CatalogWorkout, CustomWorkoutInput, Workout } from './workout-records.ts'

const at = '2026-10-07T10:00:00.000Z'
const times = { createdAt: at, updatedAt: at }

const workout = {
  id: 'w',
  name: 'Over and under',
  description: '',
  tags: [],
  steps: [{ kind: 'steady', seconds: 60, pct: 250 }],
  durationSeconds: 60,
  load: 1,
  effort: 1,
  weightedPct: 100,
  dominantZone: 4,
  secondsInZone: [0, 0, 0, 60, 0, 0, 0],
  source: 'custom',
  sourceKey: 'w',
  contentHash: 'h',
  texts: [],
  ...times,
}
const ride = {
  id: 'r',
  startedAt: at,
  endedAt: at,
  ftpWatts: 200,
  endedEarly: false,
  metrics: {
    durationSeconds: 1,
    powerSeconds: 1,
    avgPowerWatts: 1,
    maxPowerWatts: 1,
    weightedPowerWatts: 1,
    effort: 1,
    load: 1,
    kilojoules: 1,
    distanceKm: 1,
    secondsInZone: [1, 0, 0, 0, 0, 0, 0],
  },
  ...times,
}
const sample = { t: 0, timestamp: 1, powerWatts: 200 }
const slot = { id: 's', weekday: 0, kind: 'ride', source: 'asked', ...times }
const anchor = {
  id: 'a',
  kind: 'ftp',
  value: 180,
  state: 'anchored',
  source: 'rider',
  measuredAt: at,
  ...times,
}
const night = { id: 'n', provider: 'oura', day: '2026-10-07', ...times }
const secret = 'a'.repeat(43)
const finish = { verifier: secret, deviceName: 'Desk' }
const client = {
  app: 'macos',
  appVersion: '1',
  shell: 'desktop',
  shellVersion: null,
  os: null,
  osVersion: null,
  browser: null,
  browserVersion: null,
  model: null,
  arch: null,
  screen: null,
  window: null,
  locale: null,
  timeZone: null,
}
const usageEvent = { id: 'e', at, kind: 'view', name: 'Today', view: null, area: null, data: null }
const batch = { session: 's', startedAt: at, client, events: [usageEvent] }
const report = {
  id: 'prb_1',
  where: 'nav',
  app: { version: '1', platform: 'macos' },
  devices: [],
  records: { dropouts: [], stalls: [] },
  byteLog: { gzipBase64: '', entries: 0 },
}
const change = { scheduledId: 'x', date: '2026-10-07', rule: 'r', needs: [], op: { op: 'drop' }, reason: {} }

const steps = (count: number) => Array.from({ length: count }, () => ({ kind: 'free', seconds: 1 }))

it('records take what holds and say what does not', () => {
  const accepted: [Kind, unknown, unknown?][] = [
    [email, '  Rider@Example.COM ', 'rider@example.com'],
    [Workout, workout, workout],
    [Workout, { ...workout, steps: steps(5000) }],
    [CustomWorkoutInput, { name: `  ${'a'.repeat(35)} `, steps: steps(1), texts: [] }],
    [
      Ride,
      {
        ...ride,
        shape: [null, 200],
        route: [
          [52, 13],
          [52, 14],
        ],
      },
    ],
    [RideToPush, ride],
    [RideWithSamples, { ...ride, samples: [sample], rr: { id: 'rr', intervals: [[0, 5000]] } }],
    [RideStart, { id: 'r', startedAt: at, workoutId: null }],
    [RidesQuery, { limit: '200' }, { limit: 200 }],
    [WeekSlot, { ...slot, kind: 'evening', minutes: 45 }, { ...slot, minutes: 45 }],
    [OnboardingState, { skipped: { trainer: at }, 'seen.rampRange': at }],
    [AthleteUpdate, { weightKg: null }],
    [
      ServerAthlete,
      { ftpWatts: 200, clock: '13h', weightUnit: 'kg', updatedAt: at },
      { ftpWatts: 200, weightUnit: 'kg', updatedAt: at },
    ],
    [Anchor, { ...anchor, low: 170 }],
    [WellnessDay, { ...night, sleepDebtSeconds: -86_400 }],
    [
      EmailSignInFinish,
      { ...finish, requestId: 'q', code: '1234 - 5678' },
      { ...finish, requestId: 'q', code: '12345678' },
    ],
    [EmailSignInFinish, { ...finish, token: secret }],
    [PullQuery, {}, { since: '0', limit: 200 }],
    [ActivityBatch, batch],
    [ProblemReport, { ...report, note: ' lost ' }, { ...report, note: 'lost' }],
    [WaitlistSignup, { email: 'a@b.de', ridesOn: '  ' }, { email: 'a@b.de' }],
  ]
  for (const [kind, value, expected = value] of accepted) {
    const checked = checkRecord(kind, value)
    expect(checked.ok ? '' : formatIssues(checked.issues)).toBe('')
    if (checked.ok && expected !== value) expect(JSON.parse(JSON.stringify(checked.value))).toEqual(expected)
  }

  const refused: [Kind, unknown, string][] = [
    [instant, '2026-10-07T10:00:00Z', 'value: Expected a UTC instant like 2026-10-07T10:00:00.000Z'],
    [instant, '2026-13-07T10:00:00.000Z', 'value: Not a real date'],
    [instant, '2026-10-07T24:00:00.000Z', 'value: Not a real date'],
    [day, '2026-1-07', 'value: Expected a date like 2026-10-07'],
    [day, '2026-02-30', 'value: Not a real date'],
    [day, '9999-12-31', 'value: Not a real date'],
    [clockTime, '24:00', 'value: Expected a time like 05:45'],
    [Workout, { ...workout, steps: steps(5001) }, 'steps: '],
    [Workout, { ...workout, source: undefined }, 'source: '],
    [Workout, { ...workout, author: null }, 'author: '],
    [
      Workout,
      { ...workout, steps: [{ kind: 'heart', seconds: 1, pct: 96, planPct: 50 }] },
      'steps.0.pct: Too big: expected number to be <=95',
    ],
    [
      CatalogWorkout,
      { ...workout, steps: [{ kind: 'ramp', seconds: 60, fromPct: 50, toPct: 1001 }] },
      'value: A step above 1000% of FTP',
    ],
    [
      CatalogWorkout,
      { ...workout, steps: Array(25).fill({ kind: 'free', seconds: 3600 }) },
      'value: Longer than 24 hours',
    ],
    [CustomWorkoutInput, { name: ' ', steps: steps(1), texts: [] }, 'name: '],
    // an emoji counts as two, as the transport counts it
    [CustomWorkoutInput, { name: '🚴'.repeat(18), steps: steps(1), texts: [] }, 'name: '],
    [RideStart, { id: 'r', startedAt: at }, 'workoutId: '],
    [RideWithSamples, ride, 'samples: Expected a list'],
    [
      RideWithSamples,
      { ...ride, samples: [sample, { ...sample, powerWatts: null }] },
      'samples.1.powerWatts: ',
    ],
    [
      RideWithSamples,
      { ...ride, samples: Array(86_401).fill(sample) },
      'samples: Expected at most 86400 entries',
    ],
    [
      RideToPush,
      {
        ...ride,
        rr: {
          id: 'rr',
          intervals: [
            [0, 600],
            [1, 0],
          ],
        },
      },
      'rr.intervals.1.1: ',
    ],
    [RidesQuery, { limit: '201' }, 'limit: '],
    [WeekSlot, { ...slot, kind: 'night' }, 'kind: '],
    [WeekSlot, { ...slot, commute: { out: '7:30' } }, 'commute.out: Expected a time like 05:45'],
    [OnboardingState, { skipped: { ride: at } }, 'skipped: Unrecognized key: "ride"'],
    [RuleEvent, { id: 'e', kind: 'plan.fit', inputs: { a: [] }, action: 'kept', at, ...times }, 'inputs.a: '],
    [ServerAthlete, { ftpWatts: 701, updatedAt: at }, 'ftpWatts: '],
    [Anchor, { ...anchor, low: 170, high: 175 }, 'value: The value must sit inside its range'],
    [ChangeOp, { op: 'break', name: 'x', start: '2026-10-07', end: '2026-10-08', past: false }, 'past: '],
    [BendRequest, { occasionId: 'o', changes: [change], how: 'rider' }, 'how: '],
    [
      EightSleepSignIn,
      { email: 'a@b.de', password: '', timeZone: 'Europe London' },
      'password: Enter your Eight Sleep password; timeZone: Expected a time zone like Europe/London',
    ],
    [
      Registration,
      { email: 'a@b.de', password: '123456789', deviceName: 'x' },
      'password: At least 10 characters',
    ],
    [EmailSignInFinish, { ...finish, requestId: 'q', code: '1234567' }, 'code: Enter the 8-digit code.'],
    [
      EmailSignInFinish,
      { ...finish, token: secret, code: '12345678' },
      'value: Send the link’s token, or the request and its code.',
    ],
    [EmailSignInFinish, { ...finish, token: `${secret}a` }, 'token: Not a sign-in secret'],
    [WorkoutDescription, { text: ' ' }, 'text: '],
    [PullQuery, { since: '1'.repeat(20) }, 'since: Expected a cursor'],
    [PushBody, { changes: [] }, 'changes: '],
    [
      PushBody,
      { changes: [{ entity: 'wellness_day', op: 'delete', id: 'n', updatedAt: at }] },
      'changes.0.entity: ',
    ],
    [
      ActivityBatch,
      { ...batch, events: [{ ...usageEvent, data: { a: 'x'.repeat(7993) } }] },
      'events.0.data: An event’s data holds at most 8000 characters of JSON',
    ],
    [ProblemReport, { ...report, id: 'tkt_1' }, 'id: Expected a report id'],
    [
      ProblemReport,
      { ...report, byteLog: { gzipBase64: 'a=b', entries: 0 } },
      'byteLog.gzipBase64: Expected base64',
    ],
  ]
  for (const [kind, value, expected] of refused) {
    const checked = checkRecord(kind, value)
    expect(checked.ok ? `accepted ${JSON.stringify(value)}` : formatIssues(checked.issues)).toContain(
      expected,
    )
  }
})

it('a reading of blocks in blocks passes, one with too many does not', () => {
  const block = (blocks: unknown[]) => ({
    set: null,
    blocks,
    repeat: null,
    restBetweenSeconds: null,
    restAfterSeconds: null,
    longRest: false,
  })
  const described = (blocks: unknown[]) => ({
    spec: {
      totalMinutes: null,
      blocks,
      warmupSeconds: null,
      cooldownSeconds: null,
      heartRate: false,
      unbuilt: [],
    },
    verdict: { structure: 1, kind: 'vo2', kinds: { vo2: 1 } },
  })
  expect(DescribedWorkout.safeParse(described([block([block([block([])])])])).success).toBe(true)
  expect(DescribedWorkout.safeParse(described([block(Array(21).fill(block([])))])).success).toBe(false)
})

it('times of day that older versions stored read as riding', () => {
  const verdict = {
    weekday: 1,
    value: 'evening',
    probability: 1,
    distribution: { early_morning: 0.4, evening: 0.7 },
    evidence: [],
    freshness: { status: 'current', basis: 'recent' },
    note: '',
  }
  expect(DayVerdict.parse(verdict)).toMatchObject({ value: 'ride', distribution: { ride: 1 } })
  expect(DayVerdict.safeParse({ ...verdict, distribution: { noon: 1 } }).success).toBe(false)
})

it('a pulled row that this version cannot read never stops the others', () => {
  const upsert = (entity: string, row: object) => ({ entity, op: 'upsert', id: 'x', updatedAt: at, row })
  const good = [upsert('week_slot', slot), { entity: 'goal', op: 'delete', id: 'g', updatedAt: at }]
  const page = PullPage.parse({
    changes: [
      good[0],
      upsert('wellness_day', { ...night, sleepScore: 101 }),
      upsert('moon_phase', {}),
      good[1],
    ],
    next: '12',
    more: true,
  })
  expect(page).toMatchObject({ changes: good, next: '12', more: true })
  expect(page.skipped?.map(({ entity }) => entity)).toEqual(['wellness_day', 'moon_phase'])
  expect(page.skipped?.[0]?.reason).toBe('row.sleepScore: Too big: expected number to be <=100')
  expect(PullPage.parse({ changes: good, next: '12', more: false })).not.toHaveProperty('skipped')
  expect(PullPage.safeParse({ changes: [{ ...good[0], row: [] }], next: '1', more: false }).success).toBe(
    false,
  )
})
