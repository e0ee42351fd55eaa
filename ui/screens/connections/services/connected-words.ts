import { formatDayMonth, formatShortDate } from '#core/base/day-words.ts'
import { type Day, daysBetween, localDateOf } from '#core/base/days.ts'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { capitalize, joinFacts } from '#core/words/phrases.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import type { CardStatus } from '../cards/IntegrationCard.tsx'
import { isFetchingFirst } from '../connected-services.ts'

/** Longer than a weekend away. */
const quietAfterDays = 3

/** The newest night, when a Pod has sent none for days though it is connected. */
export function quietSince({ provider, latestDay }: Integration, nowMs: number): Day | undefined {
  const isQuiet = latestDay && daysBetween(latestDay, localDateOf(nowMs)) > quietAfterDays
  return provider === 'eight_sleep' && isQuiet ? latestDay : undefined
}

export function connectedStatus(link: Integration, nowMs: number): CardStatus {
  const quiet = quietSince(link, nowMs)
  if (quiet) return { tone: 'working', label: `No new nights since ${shortDate(quiet, nowMs)}` }
  if (isFetchingFirst(link) && link.provider !== 'strava') {
    return {
      tone: 'working',
      label: link.provider === 'wahoo' ? 'Bringing your rides in…' : 'Loading your nights…',
    }
  }
  return { tone: 'settled', label: '✓ Connected' }
}

/** Whose account it is, and when it last brought something. */
export function connectedDetail(link: Integration, nowMs: number): string {
  const { provider, athleteName, connectedAt, bedSide, lastCheckedAt, lastError, latestDay } = link
  const newest = latestDay && shortDate(latestDay, nowMs)
  if (provider === 'strava') {
    const since = formatDayMonth(localDateOf(connectedAt))
    return `Connected${athleteName ? ` as ${athleteName}` : ''} since ${since}`
  }
  if (provider === 'garmin') {
    return joinFacts(
      lastCheckedAt
        ? `Garmin last sent something ${formatTimeAgo(lastCheckedAt, nowMs)}`
        : 'Nothing yet. Your first ride or night arrives the next time your Garmin syncs.',
      newest && `latest night ${newest}`,
    )
  }
  const news = {
    wahoo: newest && `newest ride ${newest}`,
    oura: newest && `newest night ${newest}`,
    eight_sleep: 'checks every 15 minutes',
    sleep_number: newest ? `nights up to ${newest}` : 'nights arrive each morning',
  }
  const facts = joinFacts(
    bedSide && `${bedSide} side`,
    lastCheckedAt
      ? `checked ${formatTimeAgo(lastCheckedAt, nowMs)}`
      : !lastError && !isFetchingFirst(link) && 'not checked yet',
    news[provider],
  )
  // the rider's name there stays as it is written
  return athleteName ? joinFacts(athleteName, facts) : capitalize(facts)
}

const shortDate = (day: Day, nowMs: number) => formatShortDate(day, localDateOf(nowMs))
