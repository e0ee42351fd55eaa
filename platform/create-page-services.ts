import { type ObservableValue, observable } from '#core/base/observable-value.ts'
import { setChanged } from '#core/base/same-data.ts'
import { type Clock, systemClock } from '#core/base/scheduler.ts'
import type { CallAnswer, PageBridge } from '#core/contract/bridge.ts'
import type { LibraryImportStatus, SessionState, SyncStatus } from '#core/contract/session-state.ts'
import { accountNights, accountRides, accountSchedule, accountStorage } from './account-areas.ts'
import { bridgeArea } from './bridge-area.ts'
import { createChangeNotices } from './change-notices.ts'
import { createAthleteStore } from './rider/athlete-store.ts'
import { createControlsStore } from './rider/controls-store.ts'
import { createOnboardingStore } from './rider/onboarding-store.ts'
import type { PageServices } from './services-record.ts'

/** The services of the account that is open when the page starts. Another account is another page. */
export function createPageServices(
  bridge: PageBridge,
  start: SessionState,
  clock: Clock = systemClock,
): PageServices {
  const isOpen = isAccountOpen(start)
  const notices = createChangeNotices(bridge)
  const state = followAccount(bridge, start)
  notices.activePlan.on(state.readActivePlan)

  const storage = accountStorage(bridge, isOpen)
  const rides = accountRides(bridge, isOpen, notices.rides)
  const anchors = bridgeArea(bridge, 'anchors')
  const athlete = createAthleteStore({
    storage,
    now: clock.now,
    onExternalChange: notices.athlete.on,
    ...(isOpen ? { logAnchor: anchors.put } : {}),
  })
  const { state: _, ...auth } = bridgeArea(bridge, 'auth')
  const sync = bridgeArea(bridge, 'sync')

  return {
    storage,
    workouts: { ...bridgeArea(bridge, 'workouts'), library: state.workoutLibrary },
    plans: { ...bridgeArea(bridge, 'plans'), library: state.planLibrary },
    schedule: { ...accountSchedule(bridge, isOpen), active: state.activePlan },
    calendar: bridgeArea(bridge, 'calendar'),
    rides,
    athlete,
    nights: accountNights(bridge, isOpen, notices.nights),
    onboarding: createOnboardingStore({ storage, now: clock.now, onExternalChange: notices.athlete.on }),
    ...(isOpen ? { heart: bridgeArea(bridge, 'heart') } : {}),
    auth: { ...auth, session: state.session },
    integrations: {
      ...bridgeArea(bridge, 'integrations'),
      requestStravaArchive: () => Promise.reject(new Error('Ask Strava from the Strava archive card.')),
    },
    sync: { status: state.syncStatus, syncNow: sync.now, pendingCount: sync.pending },
    controls: createControlsStore(storage),
    secrets: bridgeArea(bridge, 'secrets'),
  }
}

export function isAccountOpen({ state }: SessionState): boolean {
  return state === 'signedIn' || state === 'device'
}

/** The account's state as the main process tells it. */
function followAccount(bridge: PageBridge, start: SessionState) {
  const workoutLibrary = observable<LibraryImportStatus>({ state: 'idle' })
  const planLibrary = observable<LibraryImportStatus>({ state: 'idle' })
  const activePlan = observable<CallAnswer<'schedule:active'>>(undefined)
  const syncStatus = observable<SyncStatus>({ state: 'idle' })
  const session = observable(start)
  const synced = observable(start.state === 'device')

  bridge.onWorkoutLibrary((status) => setChanged(workoutLibrary, status))
  bridge.onPlanLibrary((status) => setChanged(planLibrary, status))
  bridge.onScheduleActive((plan) => setChanged(activePlan, plan))
  bridge.onAuth((next) => {
    if (isOfSameAccount(start, next)) setChanged(session, next)
  })
  syncStatus.subscribe((status) => {
    if ('lastSyncedAt' in status && status.lastSyncedAt) synced.set(true)
  })
  bridge.onSync((status) => setChanged(syncStatus, status))

  const readInto = async <T>(cell: ObservableValue<T>, reading: Promise<T>, name: string) => {
    try {
      setChanged(cell, await reading)
    } catch (error) {
      console.error(`[page] could not read ${name}`, error)
    }
  }
  const readActivePlan = () => readInto(activePlan, bridge.invoke('schedule:active'), 'the calendar plan')
  if (isAccountOpen(start)) {
    void readInto(workoutLibrary, bridge.invoke('workouts:library'), 'the library status')
    void readInto(planLibrary, bridge.invoke('plans:library'), 'the plan library status')
    void readInto(syncStatus, bridge.invoke('sync:status'), 'the sync status')
    void readActivePlan()
  }
  return { workoutLibrary, planLibrary, activePlan, syncStatus, session, synced, readActivePlan }
}

/** The page is about to be loaded again for another account, whose state is not this page's to show. */
function isOfSameAccount(start: SessionState, next: SessionState): boolean {
  return start.state === 'device' || next.state === 'device'
    ? next.state === start.state
    : isAccountOpen(next) === isAccountOpen(start)
}
