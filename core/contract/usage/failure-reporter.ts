import type { FailureDescription } from '../../base/failure.ts'
import type { FailureData } from '../records/activity-records.ts'
import type { UsageRecorder } from './activity-recorder.ts'

/** A description, with what only its kind of failure has. */
type ReportedFailure = FailureDescription & Partial<Omit<FailureData, 'early'>>

export interface FailureReporter {
  /** `name` says what failed, such as `crash`. */
  report(name: string, failure: ReportedFailure): void
  /** Failures go to this recorder from now on, first those that came before it. Returns what detaches it. */
  attach(recorder: FailureRecorder): () => void
  flush(): Promise<void>
}

type FailureRecorder = Pick<UsageRecorder, 'record' | 'flush'>

/** Tells of a process's failures, each message once and no more than `limit` of them. */
export function createFailureReporter(process: FailureData['process'], limit = 20): FailureReporter {
  let recorder: FailureRecorder | undefined
  let told = new Set<string>()
  let held: { readonly name: string; readonly data: FailureData }[] = []

  return {
    report(name, failure) {
      if (told.has(failure.message) || told.size >= limit) return
      told.add(failure.message)
      const data = { process, ...failure }
      if (recorder) recorder.record({ kind: 'failed', name, data })
      else held.push({ name, data })
    },
    attach(next) {
      recorder = next
      told = new Set(held.map(({ data }) => data.message))
      const early = held
      held = []
      for (const { name, data } of early)
        next.record({ kind: 'failed', name, data: { ...data, early: true } })
      return () => {
        if (recorder === next) recorder = undefined
      }
    },
    async flush() {
      await recorder?.flush().catch(() => undefined)
    },
  }
}
