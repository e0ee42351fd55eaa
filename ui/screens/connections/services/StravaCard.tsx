import { formatDayMonth } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import { present } from '#core/base/present.ts'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { SwitchRow } from '../../../kit/form/SwitchRow.tsx'
import { Text } from '../../../kit/Text.tsx'
import { LinkedServiceCard, type ServiceCardProps } from './LinkedServiceCard.tsx'

interface StravaCardProps extends ServiceCardProps {
  readonly onAutoUploadChange: (on: boolean) => void
}

const strava = {
  id: 'strava',
  name: 'Strava',
  mark: 'S',
  brand: 'strava',
  summary: 'Bring rides in from Strava and send rides you record in Ormelo.',
} as const

export function StravaCard({ onAutoUploadChange, integration, ...state }: StravaCardProps) {
  return (
    <LinkedServiceCard
      {...state}
      // of a link that has ended, the server's words are about the import alone
      integration={integration?.revokedAt ? present({ ...integration, lastError: undefined }) : integration}
      service={strava}
      revoked="Strava disconnected Ormelo. Rides saved since have not been sent."
      connectLabel="Connect with Strava"
      reconnectLabel="Connect with Strava"
      connected={(link) => ({
        status: { tone: 'settled', label: '✓ Connected' },
        detail: `Connected${link.athleteName ? ` as ${link.athleteName}` : ''} since ${dayOf(link.connectedAt)}`,
        body: (
          <>
            {link.canImport !== undefined && (
              <Text size="small" tone="soft">
                {importWords(link)}
              </Text>
            )}
            {link.canUpload === false ? (
              <Text size="small" tone="soft">
                Reconnect to allow uploads.
              </Text>
            ) : (
              <SwitchRow
                label="Upload rides automatically"
                description={link.autoUpload && 'Each ride goes up as soon as you save it.'}
                checked={link.autoUpload}
                pending={state.pending === 'autoUpload'}
                onChange={onAutoUploadChange}
              />
            )}
          </>
        ),
      })}
    />
  )
}

function importWords({ canImport, lastError, lastCheckedAt }: Integration): string {
  if (!canImport) return 'Reconnect to allow ride imports.'
  if (lastError) return lastError
  return lastCheckedAt ? `Last checked for rides on ${dayOf(lastCheckedAt)}.` : 'Checking Strava for rides.'
}

function dayOf(moment: string): string {
  return formatDayMonth(localDateOf(moment))
}
