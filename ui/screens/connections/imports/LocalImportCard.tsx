import type { SiteSummary } from '#core/contract/account-calls.ts'
import type { ImportSiteId, SiteImportStatus } from '#core/contract/records/session-state.ts'
import { Button } from '../../../kit/Button.tsx'
import { SwitchRow } from '../../../kit/form/SwitchRow.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { IntegrationCard } from '../cards/IntegrationCard.tsx'
import { ImportProgress } from './ImportProgress.tsx'
import { ImportTally } from './ImportTally.tsx'
import { localImportStatus } from './import-words.ts'
import { useImportReader } from './use-import-reader.ts'

interface LocalImportCardProps {
  readonly source: SiteSummary
  /** The status now, while it is this site's. */
  readonly running: SiteImportStatus | undefined
  /** It was asked for, and the site is being opened. */
  readonly starting: boolean
  /** Another import is under way. */
  readonly blocked: boolean
  readonly nowMs: number
  readonly onStart: () => void
  readonly onStop: () => void
  readonly onOpenRides?: (() => void) | undefined
  readonly onAutoChange: (on: boolean) => void
  readonly onForget: () => void
}

export const siteMarks: Readonly<Record<ImportSiteId, string>> = { trainerroad: 'TR', zwift: 'Z' }
const summaries: Readonly<Record<ImportSiteId, string>> = {
  trainerroad: 'Copies every ride in your TrainerRoad account, with Load and Effort worked out by Ormelo.',
  zwift: 'Copies every Zwift ride, including rides on an Apple TV or a phone.',
}

export const siteCardId = (site: ImportSiteId | 'strava') =>
  site === 'strava' ? 'strava-archive' : `import-${site}`

/** A site whose rides Ormelo copies by itself. */
export function LocalImportCard(props: LocalImportCardProps) {
  const { source, running, starting, blocked, nowMs, onOpenRides } = props
  const { id, name, ready, complete, signedIn, auto } = source
  const reader = useImportReader()
  const shown = running ?? source.last
  const { status, detail, start } = localImportStatus(name, shown, source, reader)
  const isRunning = running?.state === 'listing' || running?.state === 'importing'
  const brought = shown?.state === 'ready' && (shown.added > 0 || shown.failed.length > 0) ? shown : undefined
  const opensRides = brought !== undefined && brought.added > 0 && onOpenRides !== undefined
  return (
    <IntegrationCard
      id={siteCardId(id)}
      name={name}
      mark={siteMarks[id]}
      brand={id}
      summary={summaries[id]}
      status={status}
      detail={detail}
      actions={
        isRunning ? (
          <Button variant="ghost" flush="end" onClick={props.onStop}>
            Stop
          </Button>
        ) : (
          start && (
            <Button loading={starting} disabled={blocked} onClick={props.onStart}>
              {start}
            </Button>
          )
        )
      }
    >
      {isRunning && <ImportProgress name={name} status={running} nowMs={nowMs} />}
      {ready && complete && (
        <SwitchRow
          label="Bring new rides in automatically"
          description={
            auto && !signedIn
              ? 'Paused until you sign in again.'
              : `Checks once a day while Ormelo is open, and when this ${reader.device} wakes.`
          }
          checked={auto}
          onChange={props.onAutoChange}
        />
      )}
      {brought && <ImportTally status={brought} />}
      {(opensRides || signedIn) && (
        <Row wrap gap={3}>
          {opensRides && (
            <Button variant="ghost" flush="start" onClick={onOpenRides}>
              See them in Rides
            </Button>
          )}
          {signedIn && (
            <Button variant="ghost" flush="start" disabled={blocked} onClick={props.onForget}>
              Forget sign-in
            </Button>
          )}
        </Row>
      )}
    </IntegrationCard>
  )
}
