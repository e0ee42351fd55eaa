import * as z from 'zod/mini'
import english from 'zod/v4/locales/en.js'
import type { Infer, Kind } from './fields.ts'

interface RecordIssue {
  readonly path: readonly PropertyKey[]
  readonly message: string
}

type CheckedRecord<T> =
  { readonly ok: true; readonly value: T } | { readonly ok: false; readonly issues: readonly RecordIssue[] }

const wording = { error: english().localeError }

/** Checks a value and words what is wrong with it. Where no issue is shown, `readAs` will do. */
export function checkRecord<K extends Kind>(kind: K, value: unknown): CheckedRecord<Infer<K>> {
  const result = z.safeParse(kind, value, wording)
  return result.success
    ? { ok: true, value: result.data as Infer<K> }
    : { ok: false, issues: result.error.issues }
}

/** `steps.3.seconds: <message>; …`; `top` names the whole value when an issue has no path. */
export function formatIssues(issues: readonly RecordIssue[], top = 'value'): string {
  return issues.map(({ path, message }) => `${path.map(String).join('.') || top}: ${message}`).join('; ')
}
