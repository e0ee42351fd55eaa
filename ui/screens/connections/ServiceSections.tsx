import { type RefCallback, useState } from 'react'
import type { IntegrationProvider } from '#core/contract/records/integration-records.ts'
import type { ImportSiteId } from '#core/contract/records/session-state.ts'
import { isSleepTracker } from '#core/nights/sleep-trackers.ts'
import { Text } from '../../kit/Text.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useWay } from '../../parts/way/way.ts'
import type { AccountVariant } from './AccountLine.tsx'
import { StravaArchive } from './archive/StravaArchive.tsx'
import { ConnectionDialog, type ConnectionQuestion } from './ConnectionDialogs.tsx'
import { ConnectionsSection, type SectionName } from './ConnectionsSection.tsx'
import { offers } from './connected-services.ts'
import { FolderSection } from './folder/FolderSection.tsx'
import { ElsewhereCards } from './imports/ElsewhereCards.tsx'
import { SiteImportCards } from './imports/SiteImportCards.tsx'
import { EightSleepCard } from './services/EightSleepCard.tsx'
import { GarminCard } from './services/GarminCard.tsx'
import type { ServiceCardProps } from './services/LinkedServiceCard.tsx'
import { OuraCard } from './services/OuraCard.tsx'
import { SleepNumberCard } from './services/SleepNumberCard.tsx'
import { StravaCard } from './services/StravaCard.tsx'
import { WahooCard } from './services/WahooCard.tsx'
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
  const service = (provider: IntegrationProvider): ServiceCardProps => ({
    ...connections.stateOf(provider),
    loading: list === undefined,
    nowMs,
    onConnect() {
      if (offers(provider, 'link')) void connections.links[provider].connect()
      else if (offers(provider, 'signIn')) setQuestion({ ask: 'signIn', provider })
    },
    onCancelWaiting() {
      if (offers(provider, 'link')) connections.links[provider].cancel()
    },
    onCheck: offers(provider, 'check') ? () => connections.check(provider) : undefined,
    onOpenNights: isSleepTracker(provider) ? way.to({ screen: 'health', tracker: provider }) : undefined,
    onDisconnect: () => setQuestion({ ask: 'disconnect', provider }),
  })
  const stravaCard = <StravaCard {...service('strava')} onAutoUploadChange={connections.setAutoUpload} />
  const strava = connections.find('strava')
  const site = only === 'trainerroad' || only === 'zwift' ? only : undefined
  const showsSites = only === undefined || site !== undefined

  return (
    <>
      <ConnectionsSection
        ref={sectionRef?.('rides')}
        {...(only ? {} : ridesWords({ embedded, hasImporter: importer !== undefined, isOpen }))}
      >
        {hasServices && shows('wahoo') && <WahooCard {...service('wahoo')} />}
        {hasServices && shows('garmin') && <GarminCard {...service('garmin')} />}
        {hasServices && embedded && shows('strava') && stravaCard}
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
            {hasServices ? stravaCard : <Unknown />}
          </ConnectionsSection>
          <ConnectionsSection title="Where your nights come from" ref={sectionRef?.('nights')}>
            {hasServices ? (
              <>
                <EightSleepCard {...service('eight_sleep')} />
                <OuraCard {...service('oura')} />
                <SleepNumberCard
                  {...service('sleep_number')}
                  onChangeSide={() => setQuestion({ ask: 'side' })}
                />
              </>
            ) : (
              <Unknown />
            )}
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
