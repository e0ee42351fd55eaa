import { useState } from 'react'
import type { LibraryImportStatus } from '#core/contract/records/session-state.ts'
import { countNoun, formatCount } from '#core/words/numbers.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { LiveRegion } from '../../../kit/LiveRegion.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

export interface CatalogDownloadNoticeProps {
  readonly status: LibraryImportStatus
  readonly noun: 'workouts' | 'training plans'
  /** Where the last finished download that the rider has dismissed is remembered. */
  readonly settingKey: 'workouts.importSeen' | 'plans.importSeen'
}

/** How the download of the catalog goes, while there is something to say about it. */
export function CatalogDownloadNotice({ status, noun, settingKey }: CatalogDownloadNoticeProps) {
  const { storage } = usePlatform()
  const [seen, setSeen] = useState<{ readonly finishedAt: unknown }>()
  const [dismissed, setDismissed] = useState<LibraryImportStatus>()

  useMountEffect(() => {
    let shown = true
    const settle = (finishedAt?: unknown) => {
      if (shown) setSeen({ finishedAt })
    }
    storage.getSetting(settingKey).then(settle, (error) => {
      console.error('[ormelo:ui] could not read the import notice setting', error)
      settle()
    })
    return () => {
      shown = false
    }
  })

  if (status === dismissed || status.state === 'idle') return null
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
  if (!seen || seen.finishedAt === finishedAt) return null
  const dismiss = () => {
    setDismissed(status)
    storage
      .setSetting(settingKey, finishedAt)
      .catch((error) => console.error('[ormelo:ui] could not save the import notice setting', error))
  }
  if (status.state === 'failed') {
    return (
      <Notice tone="error" title={`Couldn't download ${noun}`} onDismiss={dismiss}>
        {status.message}
      </Notice>
    )
  }
  if (status.failed === 0) return null
  return (
    <Notice
      tone="warning"
      title={`${countNoun(status.failed, 'file', 'files')} couldn't be read`}
      onDismiss={dismiss}
    >
      The rest were imported. You can see which files and why in the log.
    </Notice>
  )
}
