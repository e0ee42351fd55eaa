import { useState } from 'react'
import { instantOf } from '#core/base/days.ts'
import type { BaselineReport } from '#core/training/baselines/baseline-report.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import {
  type AnsweredFtp,
  type FtpAnswer,
  type FtpQuestionKind,
  ftpQuestionKind,
} from '../../../parts/coaching/index.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

export interface FtpAnswering {
  readonly report: BaselineReport | undefined
  /** Only what another app knows is asked here: the others are questions of the plan. */
  readonly isAsked: boolean
  readonly answered: AnsweredFtp | undefined
  readonly busy: boolean
  readonly error: string | undefined
  answer(kind: FtpQuestionKind, answer: FtpAnswer): void
}

/** The question about the rider's FTP, which stays answered while Today shows. */
export function useFtpQuestion(): FtpAnswering {
  const { baseline } = usePlatform()
  const clock = useClock()
  const { run, isPending, errorOf } = useOperations()
  const report = useObservableValue(baseline.baseline)
  const [answered, setAnswered] = useState<AnsweredFtp>()

  async function answer(kind: FtpQuestionKind, given: FtpAnswer): Promise<void> {
    const watts = report && wattsOf(report, kind)
    const spec = {
      key: 'ftp',
      operation: 'answerFtpNote',
      failure: 'Couldn’t save your answer. Try again',
    }
    const result = await run(spec, () =>
      kind === 'site' ? baseline.answerSiteProfile(given) : baseline.answerFtpNote(kind, given),
    )
    if (!result.ok) return
    const taken = given === 'use' && watts !== undefined
    setAnswered({ answer: given, at: instantOf(clock.now()), ...(taken ? { watts } : {}) })
  }

  return {
    report,
    isAsked: report !== undefined && ftpQuestionKind(report) === 'site',
    answered,
    busy: isPending('ftp'),
    error: errorOf('ftp'),
    answer: (kind, given) => void answer(kind, given),
  }
}

function wattsOf(report: BaselineReport, kind: FtpQuestionKind): number | undefined {
  if (kind === 'site') return report.siteOffer?.ftpWatts
  return (kind === 'ftp.proposal' ? report.proposal : report.provisional)?.proposedWatts
}
