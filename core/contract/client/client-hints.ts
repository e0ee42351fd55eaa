import { recordOf } from '../../base/unknown-values.ts'
import type { BrowserFacts } from './user-agent.ts'

export type ClientHints = Partial<BrowserFacts> & { readonly arch?: string }

/** The browsers that name themselves in their list of brands, beside the engine and a made-up brand. */
const brands: Readonly<Partial<Record<string, string>>> = {
  'Google Chrome': 'Chrome',
  'Microsoft Edge': 'Edge',
  Opera: 'Opera',
  'Samsung Internet': 'Samsung Internet',
  Brave: 'Brave',
}

/** What a browser tells beyond its user-agent text; nothing where it tells no more. */
export async function readClientHints(navigator: unknown): Promise<ClientHints> {
  try {
    const data = recordOf(recordOf(navigator)?.userAgentData)
    const ask = data?.getHighEntropyValues
    if (typeof ask !== 'function') return {}
    const asked = ['platformVersion', 'architecture', 'bitness', 'model', 'fullVersionList']
    const values = recordOf(await ask.call(data, asked)) ?? {}
    return {
      ...versionOf(textOf(data?.platform), textOf(values.platformVersion)),
      ...(textOf(values.model) ? { model: textOf(values.model) } : {}),
      ...archOf(textOf(values.architecture), textOf(values.bitness)),
      ...browserOf(values.fullVersionList),
    }
  } catch {
    return {}
  }
}

function versionOf(platform: string, version: string): ClientHints {
  if (platform === 'Windows') {
    const major = Number.parseInt(version, 10)
    if (major >= 13) return { osVersion: '11' }
    return major > 0 ? { osVersion: '10' } : {}
  }
  return version && (platform === 'macOS' || platform === 'Android') ? { osVersion: version } : {}
}

function archOf(architecture: string, bitness: string): ClientHints {
  if (!architecture) return {}
  if (architecture === 'arm') return { arch: bitness === '64' ? 'arm64' : 'arm' }
  return { arch: bitness === '64' ? 'x64' : architecture }
}

function browserOf(versions: unknown): ClientHints {
  for (const entry of Array.isArray(versions) ? versions : []) {
    const { brand, version } = recordOf(entry) ?? {}
    const browser = brands[textOf(brand)]
    if (browser) return { browser, browserVersion: textOf(version) || null }
  }
  return {}
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : ''
}
