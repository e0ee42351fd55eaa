import { formatDayMonth } from '#core/base/day-words.ts'
import { type Instant, localDateOf } from '#core/base/days.ts'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { SwitchRow } from '../../../kit/form/SwitchRow.tsx'
import { Text } from '../../../kit/Text.tsx'
import { LinkedServiceCard, type ServiceCardProps } from './LinkedServiceCard.tsx'

interface StravaCardProps extends ServiceCardProps {
  readonly onAutoUploadChange: (on: boolean) => void
}

export function StravaCard({ onAutoUploadChange, ...props }: StravaCardProps) {
  return (
    <LinkedServiceCard
      {...props}
      provider="strava"
      connectLabel="Connect with Strava"
      // it is about the import of rides
      lastErrorTitle={false}
      connected={(link) => ({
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
                pending={props.pending === 'autoUpload'}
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

const dayOf = (moment: Instant) => formatDayMonth(localDateOf(moment))
