import { createContext, useContext } from 'react'
import type { FirstRunLook } from '#platform/first-run-look.ts'

/** How the steps around are drawn. */
interface StageLook {
  readonly look: FirstRunLook
  /** The stage's steps stand in a dialog of their own. */
  readonly inDialog?: boolean
  /** After the first move the next step slides in. */
  readonly moved?: boolean
  /** The opening plays over the first step, whose keys wait for it. */
  readonly opening?: boolean
  /** What could not be kept, for the top of every step. */
  readonly notice?: React.ReactNode
}

const StageLookContext = createContext<StageLook>({ look: 'classic' })

export const StageLookProvider = StageLookContext.Provider

export function useStageLook(): StageLook {
  return useContext(StageLookContext)
}
