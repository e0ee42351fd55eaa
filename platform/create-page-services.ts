import { observable } from '#core/base/observable-value.ts'
import { setChanged } from '#core/base/same-data.ts'
import { type Clock, systemClock } from '#core/base/scheduler.ts'
import type { PageBridge } from '#core/contract/bridge.ts'
import type { PlanSchedule } from '#core/contract/calendar-records.ts'
import type { LibraryImportStatus, SessionState, SyncStatus } from '#core/contract/session-state.ts'
import {
  accountNights,
  accountRides,
  accountSchedule,
  accountStorage,
  accountWeek,
  readWhen,
} from './account-areas.ts'
import { bridgeArea } from './bridge-area.ts'
import { createChangeNotices } from './change-notices.ts'
import { followValue } from './followed-value.ts'
import { createAthleteStore } from './rider/athlete-store.ts'
import { createBaselinesService } from './rider/baselines-service.ts'
import { createControlsStore } from './rider/controls-store.ts'
import { noFtpQuestions } from './rider/ftp-questions.ts'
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
  notices.activePlan.on(state.activePlan.refresh)

  const storage = accountStorage(bridge, isOpen)
  const rides = accountRides(bridge, isOpen, notices.rides)
  const rules = accountWeek(bridge, isOpen)
  const { list: listAnchors, put: putAnchor } = bridgeArea(bridge, 'anchors')
  const anchors = { list: readWhen(isOpen, listAnchors, []), put: putAnchor }
  const athlete = createAthleteStore({
    storage,
    now: clock.now,
    onExternalChange: notices.athlete.on,
    ...(isOpen ? { logAnchor: anchors.put } : {}),
  })
  const onboarding = createOnboardingStore({
    storage,
    now: clock.now,
    onExternalChange: notices.athlete.on,
  })
  const baseline = createBaselinesService({
    now: clock.now,
    anchors,
    evidence: readWhen(isOpen, bridgeArea(bridge, 'baseline').evidence, { rides: [], peaks: [], nights: [] }),
    athlete,
    onboarding,
    storage,
    rules,
    ftpQuestions: noFtpQuestions,
    onExternalChange: notices.baseline.on,
  })
  const { state: _, ...auth } = bridgeArea(bridge, 'auth')
  const sync = bridgeArea(bridge, 'sync')

  return {
    storage,
    workouts: { ...bridgeArea(bridge, 'workouts'), library: state.workoutLibrary },
    plans: { ...bridgeArea(bridge, 'plans'), library: state.planLibrary },
    schedule: { ...accountSchedule(bridge, isOpen), active: state.activePlan.value },
    calendar: bridgeArea(bridge, 'calendar'),
    rides,
    athlete,
    nights: accountNights(bridge, isOpen, notices.nights),
    onboarding,
    baseline,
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
  const idle: LibraryImportStatus = { state: 'idle' }
  const workoutLibrary = followValue(idle, {
    subscribe: bridge.onWorkoutLibrary,
    read: () => bridge.invoke('workouts:library'),
    name: 'the library status',
  })
  const planLibrary = followValue(idle, {
    subscribe: bridge.onPlanLibrary,
    read: () => bridge.invoke('plans:library'),
    name: 'the plan library status',
  })
  const activePlan = followValue<PlanSchedule | undefined>(undefined, {
    subscribe: bridge.onScheduleActive,
    read: () => bridge.invoke('schedule:active'),
    name: 'the calendar plan',
  })
  const syncStatus = followValue<SyncStatus>(
    { state: 'idle' },
    { subscribe: bridge.onSync, read: () => bridge.invoke('sync:status'), name: 'the sync status' },
  )
  const synced = observable(start.state === 'device')
  syncStatus.value.subscribe((status) => {
    if ('lastSyncedAt' in status && status.lastSyncedAt) synced.set(true)
  })
  const session = observable(start)
  bridge.onAuth((next) => {
    if (isOfSameAccount(start, next)) setChanged(session, next)
  })
  if (isAccountOpen(start)) {
    for (const state of [workoutLibrary, planLibrary, activePlan, syncStatus]) void state.refresh()
  }
  return {
    workoutLibrary: workoutLibrary.value,
    planLibrary: planLibrary.value,
    activePlan,
    syncStatus: syncStatus.value,
    session,
    synced,
  }
}

/** The page is about to be loaded again for another account, whose state is not this page's to show. */
function isOfSameAccount(start: SessionState, next: SessionState): boolean {
  return start.state === 'device' || next.state === 'device'
    ? next.state === start.state
    : isAccountOpen(next) === isAccountOpen(start)
}
