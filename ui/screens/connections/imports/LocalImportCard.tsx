import type { SiteSummary } from '#core/contract/account-calls.ts'
import type { ImportSiteId, SiteImportStatus } from '#core/contract/records/session-state.ts'
import { Button } from '../../../kit/Button.tsx'
import { SwitchRow } from '../../../kit/form/SwitchRow.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { type CardIdentity, IntegrationCard } from '../cards/IntegrationCard.tsx'
import { ImportProgress } from './ImportProgress.tsx'
import { ImportTally } from './ImportTally.tsx'
import { localImportStatus } from './import-words.ts'
import { useImportReader } from './use-import-reader.ts'

interface LocalImportCardProps {
  readonly source: SiteSummary
  /** The status now, while it is this site's. */
  readonly running: SiteImportStatus | undefined
  /** It was asked for, and the site is being opened. */
  readonly starting?: boolean
  /** Another import is under way. */
  readonly blocked?: boolean
  readonly nowMs: number
  readonly onStart: () => void
  readonly onStop: () => void
  readonly onOpenRides?: (() => void) | undefined
  readonly onAutoChange?: (on: boolean) => void
  readonly onForget?: () => void
}

const summaries: Readonly<Record<ImportSiteId, string>> = {
  trainerroad: 'Copies every ride in your TrainerRoad account, with Load and Effort worked out by Ormelo.',
  zwift: 'Copies every Zwift ride, including rides on an Apple TV or a phone.',
}

export const siteCardId = (site: ImportSiteId | 'strava') =>
  site === 'strava' ? 'strava-archive' : `import-${site}`

/** A site whose rides Ormelo copies by itself. */
export function LocalImportCard(props: LocalImportCardProps) {
  const {
    source,
    running,
    starting = false,
    blocked = false,
    nowMs,
    onStart,
    onStop,
    onOpenRides,
    onAutoChange,
    onForget,
  } = props
  const { id, name, ready, complete, signedIn, auto } = source
  const reader = useImportReader()
  const shown = running ?? source.last
  const { status, detail, start } = localImportStatus(name, shown, source, reader)
  const isRunning = running?.state === 'listing' || running?.state === 'importing'
  const brought =
    !isRunning && shown?.state === 'ready' && (shown.added > 0 || shown.failed.length > 0) ? shown : undefined
  const opensRides = brought !== undefined && brought.added > 0 && onOpenRides !== undefined
  const forgets = signedIn && onForget !== undefined
  return (
    <IntegrationCard
      {...siteIdentity(id, name)}
      status={status}
      detail={detail}
      actions={
        isRunning ? (
          <Button variant="ghost" flush="end" onClick={onStop}>
            Stop
          </Button>
        ) : (
          start && (
            <Button loading={starting} disabled={blocked} onClick={onStart}>
              {start}
            </Button>
          )
        )
      }
    >
      {isRunning && <ImportProgress name={name} status={running} nowMs={nowMs} />}
      {ready && complete && onAutoChange && (
        <SwitchRow
          label="Bring new rides in automatically"
          description={
            auto && !signedIn
              ? 'Paused until you sign in again.'
              : `Checks once a day while Ormelo is open, and when this ${reader.device} wakes.`
          }
          checked={auto}
          onChange={onAutoChange}
        />
      )}
      {brought && <ImportTally status={brought} />}
      {(opensRides || forgets) && (
        <Row wrap gap={3}>
          {opensRides && (
            <Button variant="ghost" flush="start" onClick={onOpenRides}>
              See them in Rides
            </Button>
          )}
          {forgets && (
            <Button variant="ghost" flush="start" disabled={blocked} onClick={onForget}>
              Forget sign-in
            </Button>
          )}
        </Row>
      )}
    </IntegrationCard>
  )
}

function siteIdentity(id: ImportSiteId, name: string): CardIdentity {
  return { id: siteCardId(id), name, mark: initialsOf(name), brand: id, summary: summaries[id] }
}

/** `TR` for TrainerRoad, `Z` for Zwift */
function initialsOf(name: string): string {
  const capitals = name.match(/\p{Lu}/gu) ?? []
  return capitals.length > 0 ? capitals.slice(0, 2).join('') : name.charAt(0).toUpperCase()
}
