import type { Page } from 'playwright-core'

/** What the application answers the page's call, or how it fails. */
export const answerOf = (page: Page, channel: string, ...args: readonly unknown[]) =>
  page.evaluate(
    ([name, given]) => {
      const invoke = window.ormelo.invoke as (...call: readonly unknown[]) => Promise<unknown>
      return invoke(name, ...given).catch((error: unknown) => String(error))
    },
    [channel, args] as const,
  )
