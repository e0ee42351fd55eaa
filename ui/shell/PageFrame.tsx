import { type CSSProperties, useEffect, useRef, useState } from 'react'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { zoneColorVar } from '../parts/marks/zone-color.ts'
import { NightsSourceProvider } from '../parts/nights/nights-source.ts'
import { supportsRiding, usePlatform } from '../parts/services/use-platform.tsx'
import { useStartRide } from '../parts/services/use-start-ride.ts'
import { PageLightProvider, usePageLight } from '../parts/theme/page-light.tsx'
import type { Navigation, Visit } from '../parts/way/navigation.ts'
import type { Route } from '../parts/way/routes.ts'
import { type Way, WayProvider } from '../parts/way/way.ts'
import { HowItWorksOpener } from '../parts/why/WhyDialog.tsx'
import { ErrorBoundary } from './ErrorBoundary.tsx'
import styles from './PageFrame.module.css'
import type { Place } from './place.ts'
import { describeRoute } from './route-words.ts'
import { Sidebar } from './Sidebar.tsx'
import { SignInPrompt } from './SignInPrompt.tsx'
import { isBuilt, screens } from './screens.tsx'
import { sidebarPlaces } from './sidebar-places.ts'
import { useDebugging } from './use-debugging.ts'
import { useNightsSource } from './use-nights-source.ts'

/** The sidebar and, beside it, the screen of the present place. */
export function PageFrame({ navigation }: { readonly navigation: Navigation }) {
  const services = usePlatform()
  const visit = useObservableValue(navigation.visit)
  const facts = {
    riding: supportsRiding(services),
    nights: useNightsSource(navigation.route),
    debugging: useDebugging(!services.info.isPackaged),
  }
  const openHowItWorks = isBuilt('howItWorks') ? () => navigation.go({ screen: 'howItWorks' }) : undefined
  // the first run fills the window
  const framed = visit.route.screen !== 'firstRun'
  useDocumentTitle(describeRoute(useObservableValue(navigation.route)).title)
  useEffect(
    () =>
      isBuilt('settings')
        ? services.window?.onOpenSettings(() => navigation.go({ screen: 'settings' }))
        : undefined,
    [services, navigation],
  )
  return (
    <PageLightProvider>
      <NightsSourceProvider value={facts.nights}>
        <HowItWorksOpener value={openHowItWorks}>
          <div className={styles.frame}>
            <Light />
            {framed && <Sidebar navigation={navigation} places={sidebarPlaces(facts, isBuilt)} />}
            {/* each visit scrolls for itself, from the top */}
            <div key={visit.number} className={styles.stage}>
              <ErrorBoundary>
                <VisitedScreen visit={visit} navigation={navigation} />
              </ErrorBoundary>
            </div>
            {framed && <SignInPrompt />}
          </div>
        </HowItWorksOpener>
      </NightsSourceProvider>
    </PageLightProvider>
  )
}

function useDocumentTitle(title: string): void {
  useEffect(() => {
    document.title = `${title} – Ormelo`
    return () => {
      document.title = 'Ormelo'
    }
  }, [title])
}

function Light() {
  const zone = usePageLight()
  const style: CSSProperties | undefined = zone && { color: zoneColorVar(zone) }
  return <div className={styles.light} style={style} data-lit={zone !== undefined || undefined} />
}

function VisitedScreen({ visit, navigation }: { readonly visit: Visit; readonly navigation: Navigation }) {
  const startRide = useStartRide()
  const frame = useRef<HTMLDivElement>(null)
  // tested once: a window made narrower never takes unsaved steps away
  const [wide] = useState(() => matchMedia('(width > 40rem)').matches)
  useEffect(() => {
    // a screen that has placed the focus itself knows better, and a page that just started leaves it alone
    if (visit.number === 1 || frame.current?.contains(document.activeElement)) return
    frame.current?.querySelector<HTMLElement>('h1')?.focus({ preventScroll: true })
  }, [visit.number])

  const canReach = ({ screen }: Route) =>
    isBuilt(screen) && (screen !== 'customize' || wide) && (screen !== 'devices' || startRide !== undefined)
  const way: Way = {
    ...navigation,
    to: (route, once) => (canReach(route) ? () => navigation.go(route, once) : undefined),
  }
  const place: Place = {
    route: visit.route,
    visit,
    navigation,
    wide,
    ...(startRide ? { startRide } : {}),
    to: way.to,
  }
  return (
    <WayProvider value={way}>
      <div ref={frame}>{screens.find(({ name }) => name === visit.route.screen)?.draw(place)}</div>
    </WayProvider>
  )
}
