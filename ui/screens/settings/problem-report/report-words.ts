import type { ProblemReport } from '#core/contract/records/activity-records.ts'

interface ReportWords {
  /** On the button, and over the dialog. */
  readonly title: string
  readonly note: string
  readonly failure: string
}

const problem: ReportWords = {
  title: 'Report a problem',
  note: 'What went wrong?',
  failure: 'Couldn’t send the report',
}
const feedback: ReportWords = {
  title: 'Submit feedback',
  note: 'What’s wrong, or what would you like?',
  failure: 'Couldn’t send your feedback',
}

export function reportWords(where: ProblemReport['where']): ReportWords {
  return where === 'nav' ? feedback : problem
}
