import { checkRecord, formatIssues } from '#core/contract/records/check-record.ts'
import type { Infer, Kind } from '#core/contract/records/fields.ts'

/** What a row holds, when it is what its record asks for. */
export function checkedRow<K extends Kind>(kind: K, value: unknown): Infer<K> {
  const result = checkRecord(kind, value)
  if (!result.ok) throw new Error(formatIssues(result.issues))
  return result.value
}
