import { present } from '#core/base/present.ts'
import { roundTo } from '#core/base/statistics.ts'
import { isWithin, recordOf } from '#core/base/unknown-values.ts'
import { ftpLimits, weightLimits } from '#core/contract/records/limits.ts'
import { fetchSiteFit, fetchSiteJson, readSiteJson, SiteError, siteErrorFor } from './site-access.ts'
import { type ListedRide, type SiteSource, zonedTimeToEpoch } from './site-source.ts'
import { trainerRoadFeedback } from './trainer-road-feedback.ts'

const headers = { Accept: 'application/json, text/plain, */*', 'TrainerRoad-JsonFormat': 'camel-case' }
const ridesAtOnce = 100

/** Where riders sign in with another account of theirs. */
export const signInHosts = ['accounts.google.com', 'appleid.apple.com']

export function trainerRoadAt(origin: string, hosts: readonly string[]): SiteSource {
  return {
    id: 'trainerroad',
    name: 'TrainerRoad',
    ready: true,
    autoByDefault: true,
    startUrl: `${origin}/app/career`,
    hosts,

    async rider(site) {
      const answer = await site.fetch(`${origin}/app/api/member-info`, { headers })
      const error = siteErrorFor(answer, 'member-info')
      if (error?.kind === 'signed-out') return undefined
      if (error) throw error
      const { memberId, tzdbIdentifier, ftp, weightKg } = recordOf(readSiteJson(answer, 'member-info')) ?? {}
      if (!Number.isInteger(memberId)) throw new SiteError('member-info: no member id', 'changed')
      return present({
        id: String(memberId),
        timeZone: typeof tzdbIdentifier === 'string' ? tzdbIdentifier : undefined,
        ftpWatts: isWithin(ftp, ftpLimits) ? Math.round(ftp) : undefined,
        weightKg: isWithin(weightKg, weightLimits) ? roundTo(weightKg, 1) : undefined,
      })
    },

    async *list(site, { id, timeZone }) {
      for (let skip = 0; ; skip += ridesAtOnce) {
        const address = `${origin}/app/api/career/${id}/activities?skip=${skip}&count=${ridesAtOnce}&filter=0`
        const items = await fetchSiteJson(site, address, 'activities', { headers })
        if (!Array.isArray(items)) throw new SiteError('activities: not a list', 'changed')
        const rides = items.flatMap((item: unknown) => listedRide(item, timeZone) ?? [])
        if (rides.length > 0) yield rides
        if (items.length < ridesAtOnce) return
      }
    },

    download: (site, _, { sourceId }) =>
      fetchSiteFit(site, `${origin}/app/api/activities/${sourceId}/exports/fit`, 'export', {
        method: 'POST',
        headers: { ...headers, 'Content-Type': 'application/json' },
        body: '{}',
      }),

    async feedback(site, _, { sourceId }) {
      const address = `${origin}/app/api/activities/${sourceId}`
      const activity = recordOf(await fetchSiteJson(site, address, 'activity', { headers }))
      if (!activity) throw new SiteError('activity: not an object', 'changed')
      return trainerRoadFeedback(activity)
    },
  }
}

export const trainerRoad = trainerRoadAt('https://www.trainerroad.com', [
  'www.trainerroad.com',
  'trainerroad.com',
  ...signInHosts,
])

/** Nothing for what is no ride. */
function listedRide(item: unknown, timeZone: string | undefined): ListedRide | undefined {
  const { id, $type, started, name, isCutShort, surveyOptionText, notes } = recordOf(item) ?? {}
  if (!Number.isInteger(id)) throw new SiteError('activities: a ride without an id', 'changed')
  if ($type !== 'CyclingActivityCardModel') return undefined
  const isFilled = (text: unknown) => typeof text === 'string' && text.trim() !== ''
  return present({
    sourceId: String(id),
    startedAt: typeof started === 'string' && timeZone ? zonedTimeToEpoch(started, timeZone) : undefined,
    name: typeof name === 'string' && name !== '' ? name : undefined,
    hasFeedback: isCutShort === true || isFilled(surveyOptionText) || isFilled(notes) || undefined,
  })
}
