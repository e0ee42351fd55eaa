import { useState } from 'react'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { Notice } from '../../../kit/Notice.tsx'
import { NoMoreAskingNote } from '../../../parts/coaching/index.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { FinishSettingUpLine } from './FinishSettingUpLine.tsx'
import type { Setup } from './use-setup.ts'

interface SetupNoteProps {
  readonly setup: Setup | undefined
  /** The day's card says it already. */
  readonly isOnCard: boolean
}

/** What is left to set up; or, once the rider makes do without a plan, that nobody will ask again. */
export function SetupNote({ setup, isOnCard }: SetupNoteProps) {
  const { onboarding } = usePlatform()
  const { picksOwnRides = false } = useObservableValue(onboarding.state)
  const loaded = useObservableValue(onboarding.loaded)
  const [before, setBefore] = useState<boolean>()
  if (loaded && before === undefined) setBefore(picksOwnRides)
  return (
    <>
      {before === false && picksOwnRides ? (
        <NoMoreAskingNote />
      ) : (
        setup && !isOnCard && <FinishSettingUpLine setup={setup} />
      )}
      {setup?.error && <Notice tone="error" title={setup.error} onDismiss={setup.dismissError} />}
    </>
  )
}
