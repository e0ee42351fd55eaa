/** The record without the fields that hold nothing: an absent field has no key. */
export function present<T extends object>(record: T): T {
  const kept = Object.entries(record).filter(([, value]) => value !== undefined)
  return kept.length === Object.keys(record).length ? record : (Object.fromEntries(kept) as T)
}
