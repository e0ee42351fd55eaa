import { compareText } from '../../base/compare-text.ts'
import type { WeekProfile } from '../../contract/records/estimate-records.ts'
import { rhythmStages } from './rhythm-stages.ts'
import type { RhythmSummary } from './rhythm-summary.ts'

/** Tells readings of the same rides apart from others. */
export function evidenceHashOf(summary: RhythmSummary): Promise<string> {
  return digestOf(summary)
}

/** Also tells how the rides were read: an estimate with the same key was made from all that is known here. */
export function readingKeyOf(judged: WeekProfile, summary: RhythmSummary): Promise<string> {
  return digestOf({ judged, stages: rhythmStages, summary })
}

/** SHA-256 in hexadecimal digits, whatever order the fields were written in. */
async function digestOf(data: unknown): Promise<string> {
  const bytes = new TextEncoder().encode(JSON.stringify(data, sortKeys))
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

function sortKeys(_key: string, value: unknown): unknown {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return value
  return Object.fromEntries(Object.entries(value).sort(([a], [b]) => compareText(a, b)))
}
