import { ProgressBar } from '../../../kit/ProgressBar.tsx'
import { localImportProgress, type RunningImport } from './import-words.ts'

interface ImportProgressProps {
  /** The site's. */
  readonly name: string
  readonly status: RunningImport
  readonly nowMs: number
}

export function ImportProgress({ name, status, nowMs }: ImportProgressProps) {
  const { left, right } = localImportProgress(name, status, nowMs)
  return (
    <ProgressBar
      {...(status.state === 'importing'
        ? { label: 'Rides imported', value: status.done, max: status.total }
        : { label: 'Finding rides' })}
      valueText={left}
      caption={left}
      captionEnd={right}
    />
  )
}
