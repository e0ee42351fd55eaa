import { recordOf } from '#core/base/unknown-values.ts'
import { readSiteJson, type SiteAccess, type SiteAnswer, SiteError, type SitePlace } from './site-access.ts'
import { signInHosts } from './trainer-road.ts'

/** Strava makes an archive of all activities when the rider asks for it, and mails where it lies. */
export interface StravaSite extends SitePlace {
  readonly id: 'strava'
  readonly origin: string
}

export function stravaAt(origin: string, hosts: readonly string[]): StravaSite {
  return { id: 'strava', origin, startUrl: `${origin}/athlete/download_my_account`, hosts }
}

export const strava = stravaAt('https://www.strava.com', ['www.strava.com', 'strava.com', ...signInHosts])

/** Nothing while nobody is signed in. */
export async function readStravaAthleteId(
  site: SiteAccess,
  { origin }: StravaSite,
): Promise<string | undefined> {
  try {
    const answer = await site.fetch(`${origin}/frontend/athletes/current`, {
      headers: { Accept: 'application/json' },
    })
    if (answer.status !== 200) return undefined
    const id = recordOf(recordOf(readSiteJson(answer, 'athlete'))?.currentAthlete)?.id
    return /^\d+$/.test(String(id)) ? String(id) : undefined
  } catch {
    return undefined
  }
}

export async function askStravaForArchive(
  site: SiteAccess,
  { origin, startUrl }: StravaSite,
): Promise<'asked' | 'limited'> {
  const page = await site.fetch(startUrl, { headers: { Accept: 'text/html' } })
  if (isSignedOut(page)) throw new SiteError('archive page: signed out', 'signed-out')
  if (page.status !== 200) {
    throw new SiteError(`archive page: Strava answered ${page.status}`, 'changed')
  }
  const text = page.text()
  if (tellsOfLimit(text)) return 'limited'
  const token = antiForgeryToken(text)
  if (!token) throw new SiteError('archive page: no anti-forgery token', 'changed')

  // the browser adds where the request comes from
  const answer = await site.fetch(`${origin}/settings/export_data`, {
    method: 'POST',
    headers: {
      'X-CSRF-Token': token,
      'X-Requested-With': 'XMLHttpRequest',
      Accept: 'text/javascript, application/json',
    },
    body: '',
  })
  if (isSignedOut(answer)) throw new SiteError('export request: refused', 'signed-out')
  if (answer.status === 429) return 'limited'
  if (answer.status < 200 || answer.status > 299) {
    throw new SiteError(`export request: Strava answered ${answer.status}`, 'changed')
  }
  return tellsOfLimit(answer.text()) ? 'limited' : 'asked'
}

function isSignedOut({ status }: SiteAnswer): boolean {
  return status === 401 || status === 403
}

function tellsOfLimit(text: string): boolean {
  return /weekly limit|download unavailable/i.test(text)
}

function antiForgeryToken(html: string): string | undefined {
  const element = /<meta\b[^>]*\bname=["']csrf-token["'][^>]*>/i.exec(html)?.[0]
  return /\bcontent=["']([^"']+)["']/i.exec(element ?? '')?.[1]
}
