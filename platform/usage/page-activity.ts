import type { Unsubscribe } from '#core/base/observable-value.ts'
import type { Clock } from '#core/base/scheduler.ts'
import type { AppInfo, PageBridge } from '#core/contract/bridge.ts'
import { describeClient } from '#core/contract/client/client-description.ts'
import { readClientHints } from '#core/contract/client/client-hints.ts'
import type { ClientInfo } from '#core/contract/records/activity-records.ts'
import type { SessionState } from '#core/contract/records/session-state.ts'
import {
  createUsageRecorder,
  failedEventsOnly,
  type UsageRecorder,
} from '#core/contract/usage/activity-recorder.ts'
import { createActivitySessionStore, createUnsentActivityQueue, type LocalStore } from './unsent-activity.ts'

interface PageActivityOptions {
  readonly bridge: Pick<PageBridge, 'invoke'>
  readonly info: AppInfo
  readonly page: Window
  readonly clock: Clock
}

/** The recorder for whoever has the page open. Of a rider who is signed out it tells failures only. */
export function createPageActivity(session: () => SessionState, options: PageActivityOptions): UsageRecorder {
  const { installId } = options.info
  const start = session()
  if (start.state !== 'signedIn') {
    const recorder = createActivityRecorder({ ...options, key: installId })
    return start.state === 'device' ? recorder : failedEventsOnly(recorder)
  }
  const isRenewed = () => {
    const now = session()
    return !(now.state === 'signedIn' && now.lapsed)
  }
  return createActivityRecorder({
    ...options,
    key: start.user.id,
    secondKey: installId,
    ready: isRenewed,
  })
}

interface ActivityRecorderOptions extends PageActivityOptions {
  readonly key: string
  readonly secondKey?: string
  readonly ready?: () => boolean
}

function createActivityRecorder(options: ActivityRecorderOptions): UsageRecorder {
  const { bridge, info, page, clock, key, secondKey, ready } = options
  const store = localStoreOf(page)
  const recorder = createUsageRecorder({
    send: (batch) => bridge.invoke('activity:record', batch),
    client: describePage(info, page),
    unsent: createUnsentActivityQueue(store, key, secondKey),
    sessions: createActivitySessionStore(store, key),
    clock,
    ...(ready ? { ready } : {}),
  })
  const stopListening = onPageLeft(page, () => {
    recorder.stash()
    void recorder.flush()
  })
  const { dispose } = recorder
  return Object.assign(recorder, {
    dispose() {
      stopListening()
      dispose()
    },
  })
}

/** A hidden page may never be shown again, and nothing else tells so. */
function onPageLeft(page: Window, leave: () => void): Unsubscribe {
  const onVisibility = () => {
    if (page.document.visibilityState === 'hidden') leave()
  }
  page.document.addEventListener('visibilitychange', onVisibility)
  page.addEventListener('pagehide', leave)
  return () => {
    page.document.removeEventListener('visibilitychange', onVisibility)
    page.removeEventListener('pagehide', leave)
  }
}

function localStoreOf(page: Window): LocalStore | undefined {
  try {
    return page.localStorage
  } catch {
    return undefined
  }
}

async function describePage(info: AppInfo, page: Window): Promise<ClientInfo> {
  const { navigator, screen } = page
  return describeClient(info, {
    userAgent: navigator.userAgent,
    touchPoints: navigator.maxTouchPoints,
    hints: await readClientHints(navigator),
    screen: { width: screen.width, height: screen.height, scale: page.devicePixelRatio },
    window: { width: page.innerWidth, height: page.innerHeight },
    locale: navigator.language,
    timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  })
}
