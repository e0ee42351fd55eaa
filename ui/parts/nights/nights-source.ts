import { createContext, useContext } from 'react'

const NightsSourceContext = createContext(false)

export const NightsSourceProvider = NightsSourceContext.Provider

/** Whether the rider has nights, or a tracker that will send some. Without either, nobody asks for them. */
export function useHasNightsSource(): boolean {
  return useContext(NightsSourceContext)
}
