import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { BaselineReport } from '#core/training/baseline-report.ts'

export type FtpRule = 'ftp.proposal' | 'ftp.provisional'
export type FtpAnswer = 'use' | 'keep' | 'always'

/** Puts the FTPs that the baselines propose to the rider, among the questions about the plan. */
export interface FtpQuestions {
  /** The questions that can still be answered. */
  readonly open: ReadableValue<readonly FtpRule[]>
  offer(report: BaselineReport): Promise<void>
  answer(rule: FtpRule, answer: FtpAnswer): Promise<void>
}

/** For a page whose plan asks nothing. */
export const noFtpQuestions: FtpQuestions = {
  open: observable<readonly FtpRule[]>([]),
  offer: async () => {},
  answer: () => Promise.reject(new Error('That question is already answered.')),
}
