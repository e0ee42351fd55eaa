import { observable } from '#core/base/observable-value.ts'
import type { ImportSiteId, SiteImportStatus } from '#core/contract/records/session-state.ts'
import { isImportBusy } from '#platform/imports/site-runs.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

const idle = observable<SiteImportStatus>({ state: 'idle' })
const none = observable<ImportSiteId | undefined>(undefined)

/** What the importer does, and whether it has time for more: it visits one site at a time. */
export function useImportStatus(): { readonly status: SiteImportStatus; readonly isBusy: boolean } {
  const { archiveRuns, importer } = usePlatform()
  const status = useObservableValue(importer?.status ?? idle)
  const started = useObservableValue(importer?.runs.started ?? none)
  const { isAsking } = useObservableValue(archiveRuns.run)
  return { status, isBusy: isImportBusy(status) || started !== undefined || isAsking }
}
