import * as z from 'zod/mini'
import { recordOf } from '../../base/unknown-values.ts'
import { legacySlotKinds } from './athlete-records.ts'
import {
  clockTime,
  entityId,
  type Infer,
  instant,
  list,
  matching,
  number,
  oneOf,
  optional,
  partialMap,
  readWithLegacy,
  record,
  text,
  weekday,
  whole,
} from './fields.ts'

/** The rider's fitted heart-rate response to power. */
export const HeartModel = record({
  method: z.literal('hr_kernel.v1'),
  restBpm: number(-250, 250),
  bpmPerWatt: number(-5, 5),
  driftBpmPerMinute: number(-5, 5),
  tauSeconds: number(0, 600),
  bandBpm: number(0, 250),
  sigmaBpm: number(0, 250),
  maxHrBpm: optional(number(0, 260)),
  window: record({ from: instant, to: instant, rideIds: list(entityId, 500), keptSeconds: whole(0) }),
  recentZ: list(number(-20, 20), 10),
})
export type HeartModel = Infer<typeof HeartModel>

export const ModelFit = record({
  id: entityId,
  kind: z.literal('hr_response'),
  method: text(100, 1),
  params: HeartModel,
  windowFrom: instant,
  windowTo: instant,
  fittedAt: instant,
  createdAt: instant,
  updatedAt: instant,
})
export type ModelFit = Infer<typeof ModelFit>

const estimateDay = matching(/^\d{4}-\d{2}-\d{2}$/, 'Expected a date like 2026-10-18')
const digest = matching(/^[0-9a-f]{64}$/, 'Expected a digest of 64 hexadecimal digits')
const probability = number(0, 1)
const count = whole(0)

const DayEvidence = record({
  episode: text(20),
  words: text(60),
  count,
  from: estimateDay,
  to: estimateDay,
})

const CommuteWindow = record({ earliest: clockTime, latest: clockTime, usual: optional(clockTime) })

/** What the rider's past says about one day of the week. */
export const DayVerdict = record({
  weekday,
  value: readWithLegacy(
    (stored) => (legacySlotKinds.includes(stored) ? 'ride' : stored),
    oneOf(['off', 'ride', 'unknown']),
  ),
  probability,
  distribution: readWithLegacy(withTimesOfDayAsRide, partialMap(['off', 'ride'], probability)),
  evidence: list(DayEvidence, 200),
  freshness: record({
    lastSeen: optional(estimateDay),
    ageDays: optional(whole()),
    status: oneOf(['current', 'ageing', 'old', 'none']),
    basis: oneOf(['recent', 'old_confirmed', 'thin', 'contested', 'old_only', 'none']),
  }),
  note: text(1000),
  minutes: optional(whole(0, 240)),
  longRide: optional(record({ probability, count })),
  commute: optional(
    record({
      probability,
      days: count,
      out: optional(CommuteWindow),
      back: optional(CommuteWindow),
    }),
  ),
  sentence: optional(text(1000)),
})
export type DayVerdict = Infer<typeof DayVerdict>

export const WeekProfile = record({
  judge: text(60),
  asOf: estimateDay,
  days: list(DayVerdict, 7, 7),
  notes: list(text(2000), 100),
})
export type WeekProfile = Infer<typeof WeekProfile>

const stageTag = text(60)
/** The server's reading of the rider's usual week. */
export const BehaviourEstimate = record({
  id: entityId,
  question: z.literal('week'),
  asOf: estimateDay,
  evidenceHash: digest,
  readingKey: optional(digest),
  segmenter: stageTag,
  summariser: stageTag,
  judge: stageTag,
  policy: stageTag,
  writer: stageTag,
  model: optional(text(80)),
  profile: WeekProfile,
  usage: record({ tokensIn: number(0), tokensOut: number(0), ms: number(0), usd: number(0) }),
  createdAt: instant,
  updatedAt: instant,
})
export type BehaviourEstimate = Infer<typeof BehaviourEstimate>

/** Older versions split a riding day's probability by its time of day. */
function withTimesOfDayAsRide(stored: unknown): unknown {
  const shares = recordOf(stored)
  if (!shares) return stored
  const timesOfDay = Object.keys(shares).filter((key) => legacySlotKinds.includes(key))
  if (timesOfDay.length === 0) return stored
  const others = Object.fromEntries(Object.entries(shares).filter(([key]) => !timesOfDay.includes(key)))
  const ride = [...timesOfDay, 'ride'].reduce((sum, key) => sum + (Number(shares[key]) || 0), 0)
  return { ...others, ride: Math.min(1, ride) }
}
