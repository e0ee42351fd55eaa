import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import type { IntegrationProvider } from '#core/contract/records/integration-records.ts'
import type { ImportSiteId, SessionState, SiteImportStatus } from '#core/contract/records/session-state.ts'
import type { NightTracker } from '#core/schedule/tracker-readings.ts'
import type { SiteImporter } from '#platform/services-record.ts'
import { Button } from '../../kit/Button.tsx'
import { useNow } from '../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { InfoCard } from '../../kit/InfoCard.tsx'
import { Stack } from '../../kit/Layout.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { PollEvery } from '../../kit/PollEvery.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { scrollParentOf } from '../../kit/scroll-position.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { ConnectionNeededNotice } from '../../parts/sign-in/ConnectionNeededNotice.tsx'
import { KeepRidesPrompt } from '../../parts/sign-in/KeepRidesPrompt.tsx'
import { SignInAgain } from '../../parts/sign-in/SignInAgain.tsx'
import { useWay } from '../../parts/way/way.ts'
import { StravaArchive } from './archive/StravaArchive.tsx'
import { Assistants } from './assistants/Assistants.tsx'
import { ConnectionDialog, type ConnectionQuestion } from './ConnectionDialogs.tsx'
import { ConnectionPolls } from './ConnectionPolls.tsx'
import { ConnectionsSection, type SectionName, useKeptInView } from './ConnectionsSection.tsx'
import { cardHeadingId } from './cards/IntegrationCard.tsx'
import { FolderSection } from './folder/FolderSection.tsx'
import { ElsewhereCards } from './imports/ElsewhereCards.tsx'
import { siteCardId } from './imports/LocalImportCard.tsx'
import { SiteImportCards } from './imports/SiteImportCards.tsx'
import { useImportStatus } from './imports/use-import-status.ts'
import { GarminCard } from './services/GarminCard.tsx'
import { OuraCard } from './services/OuraCard.tsx'
import { StravaCard } from './services/StravaCard.tsx'
import { WahooCard } from './services/WahooCard.tsx'
import { SiteSignInHost } from './site-sign-in/SiteSignInHost.tsx'
import { EightSleepCard } from './trackers/EightSleepCard.tsx'
import { SleepNumberCard } from './trackers/SleepNumberCard.tsx'
import { type Connections, type LinkedProvider, useConnections } from './use-connections.ts'
import { WhyConnect } from './WhyConnect.tsx'

/** What the rider's session allows: all connections, or those that need no account. */
type AccountVariant = 'device' | 'lapsed' | 'open'

interface ConnectionsProps {
  /** The section to bring into view. */
  readonly scrollTo?: SectionName | undefined
  /** A compact form, for use inside another screen. */
  readonly embedded?: boolean
  /** The one service that is shown. */
  readonly only?: 'strava' | 'wahoo' | 'garmin' | ImportSiteId | undefined
}

export function ConnectionsRoute(props: ConnectionsProps) {
  const account = variantOf(useObservableValue(usePlatform().auth.session))
  // another session is another list of connections
  return <ConnectionsScreen key={account} {...props} account={account} />
}

function variantOf(session: SessionState): AccountVariant {
  if (session.state === 'device') return 'device'
  return session.state === 'signedIn' && session.lapsed ? 'lapsed' : 'open'
}

interface ScreenProps extends ConnectionsProps {
  readonly account: AccountVariant
}

/** The one place for every service that rides and nights come from, or go to. */
export function ConnectionsScreen(props: ScreenProps) {
  const { account } = props
  const { importer } = usePlatform()
  const { status } = useImportStatus()
  const connections = useConnections()
  const inView = useKeptInView()
  const left = useRef<LeftPlace>({})
  useMountEffect(() => {
    if (account === 'open') void connections.load()
  })
  return (
    <>
      {account === 'open' && <ConnectionPolls connections={connections} />}
      {importer && status.state === 'signing-in' ? (
        <SignIn importer={importer} status={status} left={left} />
      ) : (
        <Ways {...props} connections={connections} inView={inView} left={left} />
      )}
    </>
  )
}

/** Where the rider was before a sign-in took the screen. */
interface LeftPlace {
  readonly top?: number
  readonly site?: ImportSiteId | 'strava'
}

function SignIn(props: {
  readonly importer: SiteImporter
  readonly status: Extract<SiteImportStatus, { readonly state: 'signing-in' }>
  readonly left: RefObject<LeftPlace>
}) {
  const { importer, left } = props
  const { source, host } = props.status
  const sources = useObservableValue(importer.runs.sources)
  useMountEffect(() => {
    left.current = { ...left.current, site: source }
  })
  const isStrava = source === 'strava'
  return (
    <main>
      <SiteSignInHost
        importer={importer}
        name={isStrava ? 'Strava' : (sources?.find(({ id }) => id === source)?.name ?? 'the site')}
        host={host}
        next={
          isStrava ? "Once you're in, Ormelo asks Strava for your archive and closes this page." : undefined
        }
      />
    </main>
  )
}

interface WaysProps extends ScreenProps {
  readonly connections: Connections
  readonly inView: ReturnType<typeof useKeptInView>
  readonly left: RefObject<LeftPlace>
}

function Ways(props: WaysProps) {
  const { account, scrollTo, embedded = false, inView, left } = props
  const frame = useRef<HTMLDivElement>(null)
  const nowMs = useNow(60_000)
  useLayoutEffect(() => {
    const scroller = scrollParentOf(frame.current)
    const { top, site } = left.current
    if (site) {
      scroller?.scrollTo({ top: top ?? 0, behavior: 'instant' })
      document.getElementById(cardHeadingId(siteCardId(site)))?.focus({ preventScroll: true })
    }
    return () => {
      left.current = { top: scroller?.scrollTop ?? 0 }
    }
  }, [left])

  const sectionRef = (name: SectionName) => (name === scrollTo ? inView : undefined)
  if (embedded) {
    return (
      <Stack ref={frame} gap="Cards">
        <AccountLine {...props} />
        <Services {...props} nowMs={nowMs} />
      </Stack>
    )
  }
  return (
    <div ref={frame}>
      <Screen
        titleId="connections-title"
        title="Connections"
        lead="Everything Ormelo brings your rides and nights in from, and sends your rides to."
        width="text"
      >
        <WhyConnect />
        <AccountLine {...props} />
        <Services {...props} nowMs={nowMs} sectionRef={sectionRef} />
        {account !== 'lapsed' && (
          <ConnectionsSection
            ref={sectionRef('assistants')}
            title="Claude, ChatGPT and other assistants"
            leads={[
              'Ask them about your rides, calendar, goals, sleep and profile. They can change your training calendar only if you let them.',
            ]}
          >
            <Assistants nowMs={nowMs} />
          </ConnectionsSection>
        )}
      </Screen>
    </div>
  )
}

/** Why the services are not all here. */
function AccountLine({ account, connections }: WaysProps) {
  const { info } = usePlatform()
  if (account === 'device') {
    if (!info.hasServer) return <ConnectionNeededNotice />
    return (
      <KeepRidesPrompt
        title="You need an account to connect"
        description="With an account, you can connect Wahoo, Garmin, Strava and a sleep tracker."
        trackAs="connections-sign-in"
      />
    )
  }
  if (account === 'lapsed') {
    return (
      <InfoCard
        title="Sign in again to see your connections"
        actions={
          <SignInAgain
            trigger={(open) => (
              <Button data-track="connections-sign-in-again" onClick={open}>
                Sign in
              </Button>
            )}
          />
        }
      />
    )
  }
  if (!connections.failure) return null
  return (
    <>
      <PollEvery everyMs={60_000} onPoll={connections.load} />
      <Notice tone="warning" title="Can't reach Ormelo's server" onRetry={() => void connections.load()}>
        Connecting and checking need it. {connections.failure}
      </Notice>
    </>
  )
}

/** The ways in and out for rides, and those in for nights. */
function Services(
  props: WaysProps & {
    readonly nowMs: number
    readonly sectionRef?: (name: SectionName) => ReturnType<typeof useKeptInView> | undefined
  },
) {
  const { account, embedded = false, only, connections, nowMs, sectionRef } = props
  const { importer, folders, links } = usePlatform()
  const way = useWay()
  const openRides = way.to({ screen: 'history' })
  const [question, setQuestion] = useState<ConnectionQuestion>()
  const { list, failure, check } = connections

  const isOpen = account === 'open'
  // without an answer there is nothing true to say of them
  const hasServices = isOpen && (list !== undefined || failure === undefined)
  const shows = (card: NonNullable<ConnectionsProps['only']>) => only === undefined || only === card
  const state = (provider: IntegrationProvider) => ({
    ...connections.stateOf(provider),
    loading: list === undefined,
    nowMs,
    onDisconnect: () => setQuestion({ ask: 'disconnect', provider }),
  })
  const linked = (provider: LinkedProvider) => ({
    ...state(provider),
    onConnect: () => void connections.links[provider].connect(),
    onCancelWaiting: connections.links[provider].cancel,
  })
  const nights = (tracker: NightTracker) => ({
    onCheck: () => check(tracker),
    onOpenNights: way.to({ screen: 'health', tracker }),
  })
  const stravaCard = <StravaCard {...linked('strava')} onAutoUploadChange={connections.setAutoUpload} />
  const strava = connections.find('strava')
  const site = only === 'trainerroad' || only === 'zwift' ? only : undefined
  const showsSites = only === undefined || site !== undefined

  return (
    <>
      <ConnectionsSection
        ref={sectionRef?.('rides')}
        {...(only ? {} : ridesWords(embedded, importer !== undefined))}
      >
        {hasServices && shows('wahoo') && <WahooCard {...linked('wahoo')} onCheck={() => check('wahoo')} />}
        {hasServices && shows('garmin') && <GarminCard {...linked('garmin')} />}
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
          <ConnectionsSection title="Where your rides go">{hasServices && stravaCard}</ConnectionsSection>
          <ConnectionsSection title="Where your nights come from" ref={sectionRef?.('nights')}>
            {hasServices && (
              <>
                <EightSleepCard
                  {...state('eight_sleep')}
                  {...nights('eight_sleep')}
                  onConnect={() => setQuestion({ ask: 'signIn', provider: 'eight_sleep' })}
                />
                <OuraCard {...linked('oura')} {...nights('oura')} />
                <SleepNumberCard
                  {...state('sleep_number')}
                  {...nights('sleep_number')}
                  onConnect={() => setQuestion({ ask: 'signIn', provider: 'sleep_number' })}
                  onChangeSide={() => setQuestion({ ask: 'side' })}
                />
              </>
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

function ridesWords(embedded: boolean, hasImporter: boolean) {
  const about = 'Your rides from before Ormelo, and the ones you record elsewhere. Each one comes in once.'
  const servers =
    "Wahoo and Garmin run on Ormelo's server. TrainerRoad and Zwift run on this device: you sign in on the site's own page, and the sign-in stays here, encrypted, until you forget it."
  return {
    title: embedded ? 'Where they come from' : 'Where your rides come from',
    leads: [...(embedded ? [] : [about]), ...(hasImporter ? [servers] : [])],
  }
}
