import { useEffect, useEffectEvent, useState } from 'react'
import { orLog } from '#core/base/or-log.ts'
import type { StravaArchiveImport } from '#core/contract/records/integration-records.ts'
import type { SiteImporter } from '#platform/services-record.ts'
import { useAnswer } from '../../../kit/hooks/use-answer.ts'
import { useLatestRequest } from '../../../kit/hooks/use-latest-request.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** What the server knows of the archive, read again at each change of the occasion. */
export function useArchiveRecord(occasion: unknown) {
  const { integrations } = usePlatform()
  const [record, setRecord] = useState<{ readonly archive: StravaArchiveImport | null }>()
  const begin = useLatestRequest()
  const read = async () => {
    const isReplaced = begin()
    const archive = await orLog(integrations.stravaArchive(), '[ormelo:ui] could not read the Strava archive')
    // without an answer, what was known before stays
    if (!isReplaced())
      setRecord((known) => (archive === undefined ? (known ?? { archive: null }) : { archive }))
  }
  const readNow = useEffectEvent(read)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the occasion is what makes it read again
  useEffect(() => void readNow(), [occasion])
  return {
    archive: record?.archive,
    isKnown: record !== undefined,
    read,
    set(archive: StravaArchiveImport) {
      begin()
      setRecord({ archive })
    },
  }
}

/** Whether a sign-in to Strava is kept on this computer, asked again at each change of the occasion. */
export function useStravaSignIn(importer: SiteImporter | undefined, occasion: unknown) {
  const [timesForgotten, setTimesForgotten] = useState(0)
  const isSignedIn = useAnswer(async () => importer?.stravaSignedIn() ?? false, {
    failure: 'could not ask for the Strava sign-in',
    occasions: [occasion, timesForgotten],
  })
  return {
    isSignedIn: isSignedIn ?? false,
    async forget() {
      await orLog(importer?.forget('strava'), '[ormelo:ui] could not forget the Strava sign-in')
      setTimesForgotten((times) => times + 1)
    },
  }
}
