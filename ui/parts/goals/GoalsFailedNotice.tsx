import { orLog } from '#core/base/or-log.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { FailedNotice } from '../../kit/operations/FailedNotice.tsx'
import { usePlatform } from '../services/use-platform.tsx'

/** Why the rider's goals can't be read, with another try; nothing while they can. */
export function GoalsFailedNotice() {
  const { goals } = usePlatform()
  return (
    <FailedNotice
      failure="Couldn’t load your goals"
      error={useObservableValue(goals.loadError)}
      onRetry={() => void orLog(goals.reload(), '[goals] could not read goals')}
    />
  )
}
