import { isWithin } from '../../base/unknown-values.ts'
import { CorrectionReason } from '../records/goal-records.ts'
import { BedSide, IntegrationProvider } from '../records/integration-records.ts'
import { nightLimit } from '../records/limits.ts'
import type { ImportSiteId } from '../records/session-state.ts'
import {
  day,
  flag,
  ofKind,
  oneOf,
  optional,
  passing,
  type Reader,
  record,
  refuse,
  text,
  whole,
} from './readers.ts'

const maxNoteLength = 200
const maxArrivals = 200

const provider = ofKind(IntegrationProvider, 'Invalid provider')
const side = ofKind(BedSide, 'Invalid side')
const night = day('Invalid night')
const setting = flag('Invalid setting')
const signIn = { email: text('Invalid email'), password: text('Invalid password') }
const site: Reader<ImportSiteId> = oneOf(['trainerroad', 'zwift'], 'Invalid site')
const length = passing((value): value is number => isWithin(value, { min: 0, max: 20_000 }), 'Invalid bounds')

/** What the account's links to other services and sites take. */
export const integrationInputs = {
  provider,
  side,
  night,
  setting,
  nightLimit: whole('Invalid limit', 1, nightLimit),
  nightCorrection: record(
    {
      provider,
      day: night,
      reason: ofKind(CorrectionReason, 'Invalid reason'),
      note: optional(parseNote),
    },
    'Invalid night',
  ),
  archiveLink: text('Invalid link'),
  trackerSignIn: record(signIn, 'Invalid sign-in'),
  sleepNumberSignIn: record({ ...signIn, side }, 'Invalid sign-in'),
  site,
  siteOrStrava: (value: unknown) => (value === 'strava' ? value : site(value)),
  siteBounds: record({ x: length, y: length, width: length, height: length }, 'Invalid bounds'),
  folderChange: record({ watching: optional(setting), zwift: optional(setting) }, 'Invalid setting'),
  arrivalId: text('Invalid arrival id'),
  batchId: text('Invalid batch id'),
  arrivalOffset: whole('Invalid offset', 0),
  arrivalLimit: whole('Invalid limit', 1, maxArrivals),
}

function parseNote(value: unknown): string | undefined {
  const note = typeof value === 'string' ? value.trim() : undefined
  if (note === undefined || note.length > maxNoteLength) return refuse('Invalid note')
  return note || undefined
}
