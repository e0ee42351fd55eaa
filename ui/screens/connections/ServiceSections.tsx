import { type RefCallback, useState } from 'react'
import type { IntegrationProvider } from '#core/contract/records/integration-records.ts'
import type { ImportSiteId } from '#core/contract/records/session-state.ts'
import { nightTrackers } from '#core/nights/tracker-readings.ts'
import { Text } from '../../kit/Text.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useWay } from '../../parts/way/way.ts'
import type { AccountVariant } from './AccountLine.tsx'
import { StravaArchive } from './archive/StravaArchive.tsx'
import { ConnectionDialog, type ConnectionQuestion } from './ConnectionDialogs.tsx'
import { ConnectionsSection, type SectionName } from './ConnectionsSection.tsx'
import { FolderSection } from './folder/FolderSection.tsx'
import { ElsewhereCards } from './imports/ElsewhereCards.tsx'
import { SiteImportCards } from './imports/SiteImportCards.tsx'
import { ServiceCard } from './services/ServiceCard.tsx'
import type { Connections } from './use-connections.ts'

export interface ServiceSectionsProps {
  readonly account: AccountVariant
  /** A compact form, for use inside another screen. */
  readonly embedded?: boolean | undefined
  /** The one service that is shown. */
  readonly only?: 'strava' | 'wahoo' | 'garmin' | ImportSiteId | undefined
  readonly connections: Connections
  readonly nowMs: number
  readonly sectionRef?: (name: SectionName) => RefCallback<HTMLElement> | undefined
}

/** The ways in and out for rides, and those in for nights. */
export function ServiceSections(props: ServiceSectionsProps) {
  const { account, embedded = false, only, connections, nowMs, sectionRef } = props
  const { importer, folders, links } = usePlatform()
  const way = useWay()
  const openRides = way.to({ screen: 'history' })
  const [question, setQuestion] = useState<ConnectionQuestion>()
  const { list, failure } = connections

  const isOpen = account === 'open'
  // without an answer there is nothing true to say of them
  const hasServices = isOpen && (list !== undefined || failure === undefined)
  const shows = (card: NonNullable<ServiceSectionsProps['only']>) => only === undefined || only === card
  const card = (provider: IntegrationProvider) => (
    <ServiceCard
      key={provider}
      provider={provider}
      connections={connections}
      nowMs={nowMs}
      onAsk={setQuestion}
    />
  )
  const strava = connections.find('strava')
  const site = only === 'trainerroad' || only === 'zwift' ? only : undefined
  const showsSites = only === undefined || site !== undefined

  return (
    <>
      <ConnectionsSection
        ref={sectionRef?.('rides')}
        {...(only ? {} : ridesWords({ embedded, hasImporter: importer !== undefined, isOpen }))}
      >
        {hasServices && shows('wahoo') && card('wahoo')}
        {hasServices && shows('garmin') && card('garmin')}
        {hasServices && embedded && shows('strava') && card('strava')}
        {hasServices && shows('strava') && (
          <StravaArchive
            stravaConnected={strava !== undefined && !strava.revokedAt}
            loading={list === undefined}
            onOpenRides={openRides}
          />
        )}
        {showsSites &&
          (importer ? (
            <SiteImportCards importer={importer} only={site} onOpenRides={openRides} />
          ) : (
            <ElsewhereCards only={site} />
          ))}
        {folders && !only && (
          <FolderSection
            folders={folders}
            openLink={links.open}
            onOpenRide={openRides && ((rideId) => way.to({ screen: 'history', rideId })?.())}
            onOpenWorkout={
              way.to({ screen: 'workouts' }) && ((workoutId) => way.to({ screen: 'workouts', workoutId })?.())
            }
          />
        )}
      </ConnectionsSection>
      {isOpen && !embedded && (
        <>
          <ConnectionsSection title="Where your rides go">
            {hasServices ? card('strava') : <Unknown />}
          </ConnectionsSection>
          <ConnectionsSection title="Where your nights come from" ref={sectionRef?.('nights')}>
            {hasServices ? nightTrackers.map(card) : <Unknown />}
          </ConnectionsSection>
        </>
      )}
      {question && (
        <ConnectionDialog
          question={question}
          connections={connections}
          onClose={() => setQuestion(undefined)}
        />
      )}
    </>
  )
}

/** In place of cards that nothing true could be said on. */
function Unknown() {
  return <Text tone="quiet">These show once Ormelo reaches its server.</Text>
}

function ridesWords(shown: {
  readonly embedded: boolean
  readonly hasImporter: boolean
  readonly isOpen: boolean
}) {
  const { embedded, hasImporter, isOpen } = shown
  const about = 'Your rides from before Ormelo, and the ones you record elsewhere. Each one comes in once.'
  const services = 'Wahoo and Garmin run on Ormelo’s server.'
  const sites =
    'TrainerRoad and Zwift run on this device: you sign in on the site’s own page, and the sign-in stays here, encrypted, until you forget it.'
  return {
    title: embedded ? 'Where they come from' : 'Where your rides come from',
    leads: [...(embedded ? [] : [about]), ...(hasImporter ? [isOpen ? `${services} ${sites}` : sites] : [])],
  }
}
