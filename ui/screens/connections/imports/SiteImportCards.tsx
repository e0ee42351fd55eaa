import { useState } from 'react'
import type { SiteSummary } from '#core/contract/account-calls.ts'
import type { ImportSiteId } from '#core/contract/records/session-state.ts'
import { isImportBusy } from '#platform/imports/site-runs.ts'
import type { SiteImporter } from '#platform/services-record.ts'
import { useNow } from '../../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { ProblemNotice } from '../cards/ProblemNotice.tsx'
import { SiteSignInDialog } from '../site-sign-in/SiteSignInDialog.tsx'
import { LocalImportCard } from './LocalImportCard.tsx'
import { useImportStatus } from './use-import-status.ts'

interface SiteImportCardsProps {
  readonly importer: SiteImporter
  readonly onOpenRides?: (() => void) | undefined
  readonly only?: ImportSiteId | undefined
}

/** The sites that Ormelo copies rides from, each with its import. */
export function SiteImportCards({ importer, onOpenRides, only }: SiteImportCardsProps) {
  const { runs } = importer
  const sources = useObservableValue(runs.sources)
  const problem = useObservableValue(runs.problem)
  const started = useObservableValue(runs.started)
  const { status, isBusy } = useImportStatus()
  const nowMs = useNow(30_000)
  const [asking, setAsking] = useState<SiteSummary>()
  useMountEffect(() => void runs.read())

  const start = ({ id }: SiteSummary) => {
    setAsking(undefined)
    void runs.start(id)
  }
  return (
    <>
      <ProblemNotice error={problem} onDismiss={runs.dismissProblem} />
      {sources
        ?.filter(({ id }) => only === undefined || id === only)
        .map((source) => {
          const isOwn = 'source' in status && status.source === source.id
          const isStarting = started === source.id && !isImportBusy(status)
          return (
            <LocalImportCard
              key={source.id}
              source={source}
              running={isOwn ? status : undefined}
              starting={isStarting}
              blocked={isBusy && !isOwn}
              nowMs={nowMs}
              onStart={() => (source.signedIn ? start(source) : setAsking(source))}
              onStop={() => {
                importer.cancel().catch((error: unknown) => {
                  console.error('[ormelo:ui] could not stop the import', error)
                })
              }}
              onAutoChange={(on) => void runs.setAuto(source.id, on)}
              onForget={() => void runs.forget(source.id)}
              onOpenRides={onOpenRides}
            />
          )
        })}
      {asking && (
        <SiteSignInDialog
          name={asking.name}
          onContinue={() => start(asking)}
          onCancel={() => setAsking(undefined)}
        />
      )}
    </>
  )
}
