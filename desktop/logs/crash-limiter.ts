const windowMs = 10_000
const reloadsInWindow = 3

/** Answers whether a crashed page may be loaded again, so that one that always crashes is left alone. */
export function createCrashLimiter(now: () => number = Date.now): { allow(): boolean } {
  let reloads: readonly number[] = []
  return {
    allow() {
      const at = now()
      reloads = reloads.filter((time) => at - time < windowMs)
      if (reloads.length >= reloadsInWindow) return false
      reloads = [...reloads, at]
      return true
    },
  }
}
