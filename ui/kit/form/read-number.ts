type ReadNumber = { readonly ok: true; readonly value: number | undefined } | { readonly ok: false }

/** What a rider typed, as a number. An empty text is one only where none is needed. */
export function readNumber(text: string, optional: boolean): ReadNumber {
  const trimmed = text.trim()
  if (trimmed === '') return optional ? { ok: true, value: undefined } : { ok: false }
  // three digits after a comma may as well be thousands
  const value = Number(trimmed.replace(/^(\d+),(\d\d?)$/, '$1.$2'))
  return Number.isFinite(value) ? { ok: true, value } : { ok: false }
}
