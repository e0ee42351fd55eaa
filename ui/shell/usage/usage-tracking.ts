import type { Unsubscribe } from '#core/base/observable-value.ts'
import type { DevicesClient } from '#platform/devices/devices-client.ts'
import type { ServicesRecord } from '#platform/services-record.ts'
import type { Navigation } from '../../parts/way/navigation.ts'
import { describeRoute } from '../../parts/way/route-words.ts'
import type { Route } from '../../parts/way/routes.ts'
import { findShortcutTarget, keyChord } from './key-shortcuts.ts'
import { actionFromChange, actionFromClick, type PageAction } from './page-actions.ts'

interface TrackedPage {
  readonly services: Pick<ServicesRecord, 'activity' | 'devices' | 'window'>
  readonly navigation?: Navigation
}

/** Records what the rider does on the page: clicks, keys and choices, places, devices, and the window's mode. */
export function startUsageTracking({ services, navigation }: TrackedPage): Unsubscribe {
  const { activity, devices, window: windowService } = services
  const stops = [
    trackDocument((action) => activity.record(action)),
    navigation && trackPlaces(navigation, activity),
    windowService?.mode.subscribe((mode) =>
      activity.record({ kind: 'action', name: 'window-mode', data: { mode } }),
    ),
    devices && trackDevices(devices, activity),
  ]
  return () => {
    for (const stop of stops.reverse()) stop?.()
  }
}

function trackDocument(record: (action: PageAction) => void): Unsubscribe {
  // before the elements' own handlers: a record tells the state that the rider acted on
  const before = { capture: true }
  const onClick = (event: Event) => {
    const action = actionFromClick(event.target)
    if (action) record(action)
  }
  const onChange = (event: Event) => {
    const action = actionFromChange(event.target)
    if (action) record(action)
  }
  const onKey = (event: KeyboardEvent) => {
    const action = event.repeat ? undefined : actionFromClick(findShortcutTarget(event) ?? null)
    if (!action) return
    // once the key has passed through the page, it shows whether anything answered it
    setTimeout(() => {
      if (!event.defaultPrevented) return
      record({ ...action, data: { ...action.data, control: 'key', key: keyChord(event) } })
    })
  }
  document.addEventListener('click', onClick, before)
  document.addEventListener('change', onChange, before)
  document.addEventListener('keydown', onKey, before)
  return () => {
    document.removeEventListener('click', onClick, before)
    document.removeEventListener('change', onChange, before)
    document.removeEventListener('keydown', onKey, before)
  }
}

/** Every visit, and what is told of a place later when it changes how the place is described. */
function trackPlaces({ route, visit }: Navigation, activity: ServicesRecord['activity']): Unsubscribe {
  let last = ''
  const record = (place: Route, always: boolean) => {
    const { view, data } = describeRoute(place)
    const description = JSON.stringify([view, data])
    if (!always && description === last) return
    last = description
    activity.record({ kind: 'view', name: view, ...(data ? { data } : {}) })
  }
  record(route.get(), true)
  const stops = [
    visit.subscribe((next) => record(next.route, true)),
    route.subscribe((place) => record(place, false)),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}

function trackDevices(devices: DevicesClient, activity: ServicesRecord['activity']): Unsubscribe {
  let last = ''
  return devices.paired.subscribe((paired) => {
    const kinds = paired
      .filter(({ connection }) => connection === 'connected')
      .flatMap((device) => device.kinds)
      .sort()
    if (kinds.join() === last) return
    last = kinds.join()
    activity.record({ kind: 'devices', name: 'connected', data: { kinds } })
  })
}
