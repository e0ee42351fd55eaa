import { formatDayMonth } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { SwitchRow } from '../../../kit/form/SwitchRow.tsx'
import { Text } from '../../../kit/Text.tsx'
import type { Connections } from '../use-connections.ts'

/** Which way rides go between Strava and Ormelo. */
export function StravaSettings(props: { readonly link: Integration; readonly connections: Connections }) {
  const { link, connections } = props
  return (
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
          pending={connections.stateOf('strava').pending === 'autoUpload'}
          onChange={connections.setAutoUpload}
        />
      )}
    </>
  )
}

function importWords({ canImport, lastError, lastCheckedAt }: Integration): string {
  if (!canImport) return 'Reconnect to allow ride imports.'
  if (lastError) return lastError
  if (!lastCheckedAt) return 'Checking Strava for rides.'
  return `Last checked for rides on ${formatDayMonth(localDateOf(lastCheckedAt))}.`
}
