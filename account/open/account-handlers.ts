import { type AccountCalls, accountCalls } from '#core/contract/account-calls.ts'
import { answerCalls, type Handlers, type ServicesOf } from './answer-calls.ts'

export type AccountHandlers = Handlers<AccountCalls>

interface AccountAnswers {
  readonly handlers: AccountHandlers
  /** Resolves when no call is under way. */
  settled(): Promise<void>
}

/** Answers everything that the page can ask of an open account, and tells the sync of what it changed. */
export function answerAccountCalls(
  services: ServicesOf<AccountCalls>,
  sync: { poke(): void },
): AccountAnswers {
  const handlers = answerCalls(accountCalls, services)
  const running = new Set<Promise<unknown>>()

  const answer = async (channel: keyof AccountCalls, args: readonly unknown[]) => {
    const result = await handlers[channel](...args)
    // a call that failed changed nothing
    if (accountCalls[channel].pokesSync) sync.poke()
    return result
  }
  const tracked = (channel: keyof AccountCalls) => [
    channel,
    (...args: readonly unknown[]) => {
      const call = answer(channel, args).finally(() => running.delete(call))
      running.add(call)
      return call
    },
  ]
  return {
    handlers: Object.fromEntries((Object.keys(accountCalls) as (keyof AccountCalls)[]).map(tracked)),
    async settled() {
      while (running.size > 0) await Promise.allSettled(running)
    },
  }
}
