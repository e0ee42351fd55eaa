import type { LibraryImportStatus } from '#core/contract/records/session-state.ts'
import type { Setting } from '#core/contract/settings/setting.ts'
import { countNoun, formatCount } from '#core/words/numbers.ts'
import { LiveRegion } from '../../../kit/LiveRegion.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useSetting } from '../../../parts/settings/use-setting.ts'

interface CatalogDownloadNoticeProps {
  readonly status: LibraryImportStatus
  readonly noun: 'workouts' | 'training plans'
  /** Where the last finished download that the rider has dismissed is remembered. */
  readonly seen: Setting<string | undefined>
}

/** How the download of the catalog goes, while there is something to say about it. */
export function CatalogDownloadNotice({ status, noun, seen }: CatalogDownloadNoticeProps) {
  const { value: seenAt, loaded, remember } = useSetting(seen)

  if (status.state === 'idle') return null
  if (status.state === 'importing') {
    // over the page's edge: it goes by itself, and nothing is to move then
    return (
      <LiveRegion label="Download">
        <Notice title={`Downloading ${noun}`} live={false}>
          {formatCount(status.scanned)} of {formatCount(status.total)}…
        </Notice>
      </LiveRegion>
    )
  }
  const { finishedAt } = status
  if (!loaded || seenAt === finishedAt) return null
  const dismiss = () => remember(finishedAt)
  if (status.state === 'failed') {
    return (
      <Notice tone="error" title={`Couldn’t download ${noun}`} onDismiss={dismiss}>
        {status.message}
      </Notice>
    )
  }
  if (status.failed === 0) return null
  return (
    <Notice
      tone="warning"
      title={`${countNoun(status.failed, 'file', 'files')} couldn’t be read`}
      onDismiss={dismiss}
    >
      The rest were imported. You can see which files and why in the log.
    </Notice>
  )
}
