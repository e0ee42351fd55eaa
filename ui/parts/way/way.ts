import { createContext, useContext } from 'react'
import type { Navigation, Once } from './navigation.ts'
import type { Route } from './routes.ts'

/** How any part of a screen leads to another one. */
export interface Way extends Pick<Navigation, 'replace' | 'back' | 'askBeforeLeaving'> {
  /** Goes to a place; nothing where it can't be reached, so that nothing leads nowhere. */
  to(route: Route, once?: Once): (() => void) | undefined
}

/** Where a control stands alone, nothing leads away from it. */
const nowhere: Way = {
  to: () => undefined,
  replace() {},
  back() {},
  askBeforeLeaving: () => () => {},
}

const WayContext = createContext(nowhere)

export const WayProvider = WayContext.Provider

export function useWay(): Way {
  return useContext(WayContext)
}
