import type { ReadableValue } from '#core/base/observable-value.ts'

/**
 * Reads what is long, and asked for at the same moments, once for everybody: whoever asks while it is read shares the
 * reading. With `keep` it is also kept afterwards, until the version moves.
 */
export function shareReading<T>(
  version: ReadableValue<number>,
  read: () => Promise<T>,
  { keep = false } = {},
): () => Promise<T> {
  let latest: { readonly version: number; readonly reading: Promise<T> } | undefined
  return () => {
    if (latest?.version === version.get()) return latest.reading
    const own = { version: version.get(), reading: read() }
    const end = () => {
      if (latest === own) latest = undefined
    }
    own.reading.then(keep ? undefined : end, end)
    latest = own
    return own.reading
  }
}
