import type { SiteImportStatus } from '#core/contract/records/session-state.ts'
import { useNow } from '../../../kit/hooks/use-clock.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { ImportProgress, localImportSummary, useImportReader } from '../../connections/index.ts'
import styles from './ImportLine.module.css'

interface ImportLineProps {
  /** The site's. */
  readonly name: string
  readonly status: SiteImportStatus
}

/** How an import goes that began here. */
export function ImportLine({ name, status }: ImportLineProps) {
  const nowMs = useNow(1000)
  const summary = localImportSummary(name, status, useImportReader())
  if (!summary) return null
  return (
    <Notice tone={summary.warn ? 'warning' : 'info'} title={summary.title}>
      {(status.state === 'listing' || status.state === 'importing') && (
        <div className={styles.progress}>
          <ImportProgress name={name} status={status} nowMs={nowMs} />
        </div>
      )}
      {summary.detail}
    </Notice>
  )
}
