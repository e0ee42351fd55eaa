import { appSettings, type StartChange } from '#core/contract/settings/app-settings.ts'
import { useAnswer } from '../../../kit/hooks/use-answer.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

interface FirstFeel {
  /** The lower FTP that the rider took, until their next ride. */
  readonly change?: StartChange | undefined
  /** One that waits for a calibrated trainer, while that is still warm. */
  readonly waiting?: StartChange | undefined
}

const warmMs = 30 * 60_000

/** Read once, when Today opens. Each counts only while the FTP is the one it speaks of. */
export function useFirstRideFeel(): FirstFeel {
  const { storage, rides, athlete } = usePlatform()
  const clock = useClock()
  const { ftpWatts } = useObservableValue(athlete.settings)
  const found = useAnswer(
    async () => {
      const [change, waiting] = await Promise.all([
        storage.getSetting(appSettings.feelChange),
        storage.getSetting(appSettings.feelWaiting),
      ])
      if (!change && !waiting) return {}
      const [last] = (await rides.list({ limit: 1 })).items
      const endedMs = last ? Date.parse(last.startedAt) + last.metrics.durationSeconds * 1000 : 0
      const isWarm = clock.now() - endedMs <= warmMs
      return {
        change: change && !(last && last.startedAt > change.at) ? change : undefined,
        waiting: waiting && last && last.startedAt > waiting.at && isWarm ? waiting : undefined,
      }
    },
    { failure: 'could not read how the first ride felt' },
  )
  return {
    change: found?.change?.to.setFrom === ftpWatts ? found.change : undefined,
    waiting: found?.waiting?.from.setFrom === ftpWatts ? found.waiting : undefined,
  }
}
