/** Texts that wait in the main process until the page fetches them, each once. */
interface LongTexts {
  /** Answers where the page finds it. */
  keep(text: string): string
  take(path: string): string | undefined
  clear(): void
}

/** As the argument of a call, each megabyte would hold the page for a tenth of a second. */
export const longestCalledText = 100_000

export function createLongTexts(): LongTexts {
  const waiting = new Map<string, string>()
  let last = 0
  return {
    keep(text) {
      last += 1
      const path = `/long-texts/${last}`
      waiting.set(path, text)
      return path
    },
    take(path) {
      const text = waiting.get(path)
      waiting.delete(path)
      return text
    },
    clear: () => waiting.clear(),
  }
}
