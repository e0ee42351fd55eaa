import { createContext, useContext } from 'react'
import { observable } from '#core/base/observable-value.ts'
import type { Navigation, Once } from './navigation.ts'
import type { Route } from './routes.ts'

/** How any part of a screen leads to another one. */
export interface Way
  extends Pick<Navigation, 'route' | 'note' | 'enter' | 'leave' | 'replace' | 'back' | 'askBeforeLeaving'> {
  /** Goes to a place; nothing where it can't be reached, so that nothing leads nowhere. */
  to(route: Route, once?: Once): (() => void) | undefined
  /** The place that `back` leads to; nothing when the page began here. */
  readonly from?: Route | undefined
}

/** For what stands alone, such as a ride: nothing leads away from it. */
export const nowhere: Way = {
  route: observable<Route>({ screen: 'home' }),
  to: () => undefined,
  note() {},
  enter() {},
  leave() {},
  replace() {},
  back() {},
  askBeforeLeaving: () => () => {},
}

const WayContext = createContext(nowhere)

export const WayProvider = WayContext.Provider

export function useWay(): Way {
  return useContext(WayContext)
}
