/** Every kind of stored record, with the prefix its ids begin with. */
export const entityPrefixes = {
  workout: 'wo',
  plan: 'pln',
  planCategory: 'cat',
  planWeek: 'wk',
  planItem: 'pi',
  trainingZone: 'zn',
  workoutProfile: 'prf',
  family: 'fam',
  ride: 'ride',
  checkpointSamples: 'rcs',
  device: 'dev',
  schedule: 'sch',
  scheduledWorkout: 'sw',
  calendarBreak: 'brk',
  wellnessDay: 'wd',
  weekSlot: 'ws',
  ruleEvent: 're',
  scheduleSitting: 'sit',
  behaviourEstimate: 'be',
  rideRr: 'rr',
  rideRaw: 'raw',
  modelFit: 'mf',
  anchor: 'anc',
  goal: 'gol',
  wellnessCorrection: 'wcr',
  planChange: 'pch',
  standingYes: 'sty',
  user: 'usr',
  session: 'ses',
  signInRequest: 'sir',
  oauthClient: 'oac',
  integration: 'int',
  rideExport: 'rx',
  linkToken: 'lt',
  outboxEntry: 'ob',
  consoleDraft: 'cdr',
  consoleDraftVersion: 'cdv',
  consoleAction: 'cac',
  consoleCalendarItem: 'cci',
  consoleContact: 'cco',
  consoleThread: 'cth',
  consoleWatch: 'cwa',
  consoleRun: 'cru',
  consoleMetricDay: 'cmd',
  consoleActionDay: 'cad',
  consoleWeek: 'cwk',
  consoleMailing: 'cml',
  consoleClaim: 'ccl',
  consoleCopy: 'ccb',
  consoleOutlet: 'cou',
  consoleResearch: 'cre',
  waitlistSignup: 'wl',
  appSession: 'aps',
  appEvent: 'ev',
  supportTicket: 'tkt',
  problemReport: 'prb',
  install: 'ins',
  deviceAccount: 'dac',
  request: 'req',
  serverError: 'se',
} as const

export type EntityKind = keyof typeof entityPrefixes
/** `<prefix>_` and 20 characters: 9 of the time, 11 of chance. Ids of one kind sort by their time. */
export type EntityId = string

const idAlphabet = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz'
const timeLength = 9
const randomLength = 11

export function newId(
  kind: EntityKind,
  timeMs: number = Date.now(),
  bytes: Uint8Array = crypto.getRandomValues(new Uint8Array(randomLength)),
): EntityId {
  if (bytes.length < randomLength) throw new Error(`newId needs ${randomLength} random bytes`)
  let rest = Math.max(0, Math.floor(timeMs))
  let time = ''
  for (let digit = 0; digit < timeLength; digit += 1) {
    time = idAlphabet[rest % 62] + time
    rest = Math.floor(rest / 62)
  }
  const random = Array.from(bytes.subarray(0, randomLength), (byte) => idAlphabet[byte % 62]).join('')
  return `${entityPrefixes[kind]}_${time}${random}`
}

export function isEntityId(kind: EntityKind, value: unknown): value is EntityId {
  if (typeof value !== 'string') return false
  return /^([a-z]{2,4})_[0-9A-Za-z]{20}$/.exec(value)?.[1] === entityPrefixes[kind]
}

/** The same id on every device for the same kind, key and time, so that equal changes make equal rows. */
export async function idFromKey(kind: EntityKind, key: string, timeMs: number): Promise<EntityId> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(key))
  return newId(kind, timeMs, new Uint8Array(digest))
}
