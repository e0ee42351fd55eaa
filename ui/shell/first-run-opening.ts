import { orLog } from '#core/base/or-log.ts'
import type { OnboardingState } from '#core/contract/records/athlete-records.ts'
import type { SessionState, SyncStatus } from '#core/contract/records/session-state.ts'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import type { ServicesRecord } from '#platform/services-record.ts'
import type { Navigation } from '../parts/way/navigation.ts'

/** The look whose runs this version opens. */
const look = 'v2'

interface RiderAtStart {
  readonly onboardingLoaded: boolean
  readonly weekLoaded: boolean
  readonly session: SessionState
  readonly sync: SyncStatus
}

/** Whether enough is known to tell a new rider from one whose account is still on its way here. */
export function isRiderKnown({ onboardingLoaded, weekLoaded, session, sync }: RiderAtStart): boolean {
  const isHere = session.state === 'device' || ('lastSyncedAt' in sync && sync.lastSyncedAt !== undefined)
  return onboardingLoaded && weekLoaded && isHere
}

/** A rider who has seen and ridden nothing yet, or who left a first run unfinished. */
export function mayOpenFirstRun(state: OnboardingState, hasHistory: boolean): boolean {
  const isNew = state.seenAt === undefined && !hasHistory
  const isUnfinished =
    (state.firstRunStep !== undefined && state.firstRunEndedAt === undefined) ||
    (state.runStep !== undefined && state.runEndedAt === undefined)
  return isNew || isUnfinished
}

/**
 * Takes a new rider from the first screen of the page to the first run. Settles as soon as the first screen may
 * be seen: at once for everybody who has been here before.
 */
export function openFirstRunWhenNew(
  services: Pick<ServicesRecord, 'onboarding' | 'week' | 'sync' | 'auth' | 'rides'>,
  navigation: Navigation,
): Promise<void> {
  const { onboarding, week, sync, auth, rides } = services
  const first = navigation.visit.get().number
  const isStillThere = () => navigation.visit.get().number === first

  const open = async () => {
    const [run, known] = await Promise.all([onboarding.openRun(look), rides.list({ limit: 1 })])
    if (!run || !isStillThere() || (run.fresh && known.total > 0)) return
    navigation.replace({ screen: 'firstRun', ...('step' in run ? { step: run.step } : {}) })
  }
  return new Promise((show) => {
    const decide = () => {
      const state = onboarding.state.get()
      const facts = {
        onboardingLoaded: onboarding.loaded.get(),
        weekLoaded: week.loaded.get(),
        session: auth.session.get(),
        sync: sync.status.get(),
      }
      if (!isRiderKnown(facts)) {
        const wasHere = !mayOpenFirstRun(state, false)
        const isWeekSettled = facts.weekLoaded || week.loadError.get() !== undefined
        // an account that is still on its way may take long, and the screen tells of a week that can't be read
        if (facts.onboardingLoaded && (wasHere || isWeekSettled)) show()
        return
      }
      stop()
      if (!isStillThere() || !mayOpenFirstRun(state, week.history.get().length > 0)) return show()
      void orLog(open(), '[ormelo:ui] opening the first run failed').then(show)
    }
    const stops = [onboarding.loaded, week.loaded, week.loadError, sync.status].map((cell) =>
      cell.subscribe(decide),
    )
    const stop = () => {
      for (const each of stops) each()
    }
    decide()
  })
}

/** Signing in leaves the page where it was, but an account that began elsewhere has no first run here. */
export async function isForeignFirstRun(
  { auth, storage }: Pick<ServicesRecord, 'auth' | 'storage'>,
  navigation: Navigation,
): Promise<boolean> {
  const isThere = navigation.route.get().screen === 'firstRun'
  return (
    isThere && auth.session.get().state === 'signedIn' && !(await storage.getSetting(appSettings.newHere))
  )
}
