const developmentServer = 'http://127.0.0.1:4000'

interface ServerChoice {
  /** The environment's word, which goes before the build's. */
  readonly runtime?: string | undefined
  readonly built?: string | undefined
  readonly isPackaged: boolean
}

/** False for a copy that was started without any: it has no accounts, and sends nothing to anybody. */
export function hasServer({ runtime, built }: Pick<ServerChoice, 'runtime' | 'built'>): boolean {
  return Boolean(runtime?.trim() || built?.trim())
}

/** The origin of the server that this run talks to; a developer's copy without one keeps its data as for this one. */
export function resolveApiBaseUrl({ runtime, built, isPackaged }: ServerChoice): string {
  const text = runtime?.trim() || built?.trim()
  if (!text) {
    if (!isPackaged) return developmentServer
    throw new Error('This build has no server address. Build it with ORMELO_API_URL set.')
  }
  const url = URL.canParse(text) ? new URL(text) : undefined
  const isOrigin =
    url &&
    /^https?:$/.test(url.protocol) &&
    !(url.username || url.password || url.search || url.hash) &&
    url.pathname === '/'
  if (!isOrigin) {
    throw new Error(`ORMELO_API_URL must be a URL such as ${developmentServer} (got "${text}").`)
  }
  return url.origin
}

/** The host, with its port when it names one. */
export function hostOfUrl(address: string): string {
  return new URL(address).host
}
