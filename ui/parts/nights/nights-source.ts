import { createContext, useContext } from 'react'
import type { Day } from '#core/base/days.ts'

/** What is known of the rider's nights before they are read. */
export interface NightsSource {
  /** There are nights, or a tracker that will send some. Without either, nobody asks for them. */
  readonly isThere: boolean
  /** The newest of each tracker. */
  readonly newest: readonly Day[]
}

const NightsSourceContext = createContext<NightsSource>({ isThere: false, newest: [] })

export const NightsSourceProvider = NightsSourceContext.Provider

export function useNightsSource(): NightsSource {
  return useContext(NightsSourceContext)
}
