import type { ReadableValue } from '#core/base/observable-value.ts'
import { isSameData } from '#core/base/same-data.ts'

/**
 * Reads what is long, and asked for at the same moments, once for everybody: whoever asks while it is read shares the
 * reading. With `keep` it is also kept afterwards, until the version moves.
 */
export function shareReading<Asked extends readonly unknown[], T>(
  version: ReadableValue<number>,
  read: (...asked: Asked) => Promise<T>,
  { keep = false } = {},
): (...asked: Asked) => Promise<T> {
  let latest: { readonly version: number; readonly asked: Asked; readonly reading: Promise<T> } | undefined
  return (...asked) => {
    if (latest?.version === version.get() && isSameData(latest.asked, asked)) return latest.reading
    const own = { version: version.get(), asked, reading: read(...asked) }
    const end = () => {
      if (latest === own) latest = undefined
    }
    own.reading.then(keep ? undefined : end, end)
    latest = own
    return own.reading
  }
}
