import { parseFlag, requireText } from '#account/input-checks.ts'
import { present } from '#core/base/present.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import type { ImportCalls, ServiceOf, SiteBounds } from '#core/contract/account-calls.ts'
import type { ImportSiteId } from '#core/contract/records/session-state.ts'
import type { Handlers } from './handlers.ts'

/** Brings rides in from other sites. Its operations are the page's calls of the same names. */
export type SiteImports = ServiceOf<'import'>
/** Brings rides and workouts in from a watched folder. */
export type FolderImporter = ServiceOf<'folder'>

export interface ImportHandlerOptions {
  readonly siteImports?: SiteImports | undefined
  readonly folder?: FolderImporter | undefined
}

const sites: readonly ImportSiteId[] = ['trainerroad', 'zwift']
const maxBatchLimit = 200

export function importHandlers({
  siteImports: imports,
  folder,
}: ImportHandlerOptions): Handlers<ImportCalls> {
  return {
    'import:sources': async () => (await imports?.sources()) ?? [],
    'import:status': async () => (await imports?.status()) ?? { state: 'idle' },
    'import:start': (site) => {
      const known = parseSite(site)
      return needed(imports).start(known)
    },
    'import:cancel': () => imports?.cancel(),
    'import:siteBounds': (bounds) => imports?.siteBounds(parseBounds(bounds)),
    'import:setAuto': (site, on) => {
      const known = parseSite(site)
      const isOn = parseFlag(on, 'setting')
      return needed(imports).setAuto(known, isOn)
    },
    'import:forget': (site) => {
      const known = site === 'strava' ? site : parseSite(site)
      return imports?.forget(known)
    },
    'import:askStrava': () => needed(imports).askStrava(),
    'import:stravaSignedIn': async () => (await imports?.stravaSignedIn()) ?? false,
    'folder:status': () => folder?.status(),
    'folder:choose': () => needed(folder).choose(),
    'folder:chooseArchive': () => needed(folder).chooseArchive(),
    'folder:set': (change) => {
      const importer = needed(folder)
      const setting = recordOf(change)
      if (!setting) throw new Error('Invalid setting')
      const flagOf = (value: unknown) => (value === undefined ? undefined : parseFlag(value, 'setting'))
      return importer.set(present({ watching: flagOf(setting.watching), zwift: flagOf(setting.zwift) }))
    },
    'folder:bringBacklog': () => folder?.bringBacklog(),
    'folder:undo': (id) => folder?.undo(requireText(id, 'arrival id')),
    'folder:batch': (id, offset, limit) => {
      const batch = requireText(id, 'batch id')
      const from = parseWhole(offset, 'offset', 0)
      const count = parseWhole(limit, 'limit', 1, maxBatchLimit)
      return folder?.batch(batch, from, count) ?? { items: [], total: 0 }
    },
    'folder:undoBatch': (id) => folder?.undoBatch(requireText(id, 'batch id')),
  }
}

function needed<T>(service: T | undefined): T {
  if (!service) throw new Error('Importing from a site runs in the desktop app.')
  return service
}

function parseSite(value: unknown): ImportSiteId {
  const site = sites.find((known) => known === value)
  if (!site) throw new Error('Invalid site')
  return site
}

function parseBounds(value: unknown): SiteBounds {
  const { x, y, width, height } = recordOf(value) ?? {}
  const length = (side: unknown) => {
    if (typeof side === 'number' && side >= 0 && side <= 20_000) return side
    throw new Error('Invalid bounds')
  }
  return { x: length(x), y: length(y), width: length(width), height: length(height) }
}

function parseWhole(value: unknown, what: string, min: number, max = Number.MAX_SAFE_INTEGER): number {
  if (typeof value !== 'number' || !Number.isInteger(value) || value < min || value > max) {
    throw new Error(`Invalid ${what}`)
  }
  return value
}
