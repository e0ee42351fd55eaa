import type { Unsubscribe } from '#core/base/observable-value.ts'
import { isSafeUrl } from '#core/base/safe-url.ts'

type SiteErrorKind =
  /** The site no longer accepts the rider's sign-in. */
  | 'signed-out'
  /** The site asks for a pause. */
  | 'slow-down'
  /** The site failed on its side. */
  | 'unreachable'
  /** The site answered in a way that nobody here understands. */
  | 'changed'

/** What went wrong between Ormelo and a site. */
export class SiteError extends Error {
  override readonly name = 'SiteError'

  readonly kind: SiteErrorKind
  readonly retryAfterMs: number | undefined

  constructor(message: string, kind: SiteErrorKind, retryAfterMs?: number) {
    super(message)
    this.kind = kind
    this.retryAfterMs = retryAfterMs
  }
}

interface SiteRequestOptions {
  readonly method?: string
  readonly headers?: Readonly<Record<string, string>>
  readonly body?: string
}

export interface SiteAnswer {
  readonly status: number
  /** By its name in small letters. */
  header(name: string): string | undefined
  text(): string
  bytes(): Uint8Array
}

/** Sends requests with the rider's own sign-in at the site. */
export interface SiteAccess {
  fetch(address: string, options?: SiteRequestOptions): Promise<SiteAnswer>
  /** The rider, or the application, ended the run. */
  readonly signal: AbortSignal
}

/** A place on the application's own page. */
export interface SiteBounds {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** The site's page, in which the rider signs in. It is hidden until it is shown. */
export interface SiteView extends SiteAccess {
  /** Told of the host of each page that the site shows. */
  onHostChange(listener: (host: string) => void): Unsubscribe
  /** Puts the page over a place of the application's own page, in front of it. */
  show(bounds: SiteBounds): Promise<void>
  /** The rider is signed in: the page goes on unseen. */
  hide(): Promise<void>
  close(): Promise<void>
}

/** A site as the view needs to know it. */
export interface SitePlace {
  readonly id: string
  readonly startUrl: string
  /** Whose pages may be shown. */
  readonly hosts: readonly string[]
  /** Who asks for a token that the site's own pages hold, where cookies alone don't do. */
  readonly apiHosts?: readonly string[]
}

/** Opens a site for the open account, where nobody sees it. */
export type OpenSite = (site: SitePlace) => Promise<SiteView>

/** Opens training sites, and forgets the sign-in of one. */
export interface SiteViews {
  readonly open: OpenSite
  forget(id: string): Promise<void>
}

/** Nothing for a good answer. */
export function siteErrorFor(answer: SiteAnswer, label: string): SiteError | undefined {
  const { status } = answer
  if (status >= 200 && status < 300) return undefined
  if (status === 401 || status === 403) return new SiteError(`${label}: signed out`, 'signed-out')
  if (status === 429) {
    const seconds = Number(answer.header('retry-after'))
    const retryAfterMs = seconds > 0 ? seconds * 1000 : undefined
    return new SiteError(`${label}: asked to slow down`, 'slow-down', retryAfterMs)
  }
  const kind = status >= 500 ? 'unreachable' : 'changed'
  return new SiteError(`${label}: the site answered ${status}`, kind)
}

export async function fetchSiteJson(
  site: SiteAccess,
  address: string,
  label: string,
  options?: SiteRequestOptions,
): Promise<unknown> {
  const answer = await site.fetch(address, options)
  const error = siteErrorFor(answer, label)
  if (error) throw error
  return readSiteJson(answer, label)
}

export function readSiteJson(answer: SiteAnswer, label: string): unknown {
  try {
    return JSON.parse(answer.text())
  } catch {
    throw new SiteError(`${label}: not JSON`, 'changed')
  }
}

export async function fetchSiteFit(
  site: SiteAccess,
  address: string,
  label: string,
  options?: SiteRequestOptions,
): Promise<Uint8Array> {
  const answer = await site.fetch(address, options)
  const error = siteErrorFor(answer, label)
  if (error) throw error
  const bytes = answer.bytes()
  const isFit = bytes.length > 12 && String.fromCharCode(...bytes.subarray(8, 12)) === '.FIT'
  if (!isFit) throw new SiteError(`${label}: not a FIT file`, 'changed')
  return bytes
}

/** What a request of the site's own pages proves the rider's sign-in with. */
export function bearerTokenOf(headers: Readonly<Record<string, string>>): string | undefined {
  for (const name in headers) {
    const token = name.toLowerCase() === 'authorization' && /^bearer\s+(\S+)\s*$/i.exec(headers[name]!)?.[1]
    if (token) return token
  }
  return undefined
}

/** Also for the pages below a host. */
export function isSiteUrlAllowed(address: string, hosts: readonly string[]): boolean {
  if (!URL.canParse(address)) return false
  const url = new URL(address)
  return isSafeUrl(url) && hosts.some((known) => url.host === known || url.host.endsWith(`.${known}`))
}
