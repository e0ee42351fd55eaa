import { useState } from 'react'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { createPlatformServices } from '#platform/create-platform-services.ts'
import type { ServicesRecord } from '#platform/services-record.ts'
import { appInfo, createTestPage, signedInSession } from '#platform/testing/test-page.ts'
import { ButtonChoice } from '../../kit/form/ButtonChoice.tsx'
import { PlatformProvider } from '../../parts/services/use-platform.tsx'
import { ConnectionsRoute } from '../../screens/connections/index.ts'
import { Section } from './Section.tsx'

const shown = ['all', 'strava', 'wahoo', 'garmin', 'trainerroad', 'zwift'] as const
type Shown = (typeof shown)[number]

/** The connections as they stand inside another screen, where no site can be signed in to. */
export function Connections() {
  const [services] = useState(servicesWithoutImporter)
  const [only, setOnly] = useState<Shown>('all')
  return (
    <Section title="Connections inside a screen">
      <ButtonChoice
        aria-label="Service"
        value={only}
        onChange={setOnly}
        options={shown.map((value) => ({ value, label: value }))}
      />
      <PlatformProvider services={services}>
        <ConnectionsRoute key={only} embedded only={only === 'all' ? undefined : only} />
      </PlatformProvider>
    </Section>
  )
}

function servicesWithoutImporter(): ServicesRecord {
  const now = new Date().toISOString()
  const wahoo: Integration = {
    id: 'int_1',
    provider: 'wahoo',
    connectedAt: now,
    lastCheckedAt: now,
    autoUpload: false,
  }
  const { bridge } = createTestPage({
    'integrations:list': () => [wahoo],
    'integrations:stravaArchive': () => null,
    'folder:status': () => undefined,
    'import:status': () => ({ state: 'idle' }),
    'window:getMode': () => 'full',
    'window:getGraphView': () => ({ heartRateOverlay: false, cadenceOverlay: false, zoomed: false }),
    'sync:now': () => {},
  })
  const { importer: _, ...services } = createPlatformServices(
    bridge,
    { ...appInfo, platform: 'web' },
    signedInSession,
  )
  return services
}
