export interface BrowserFacts {
  readonly os: string | null
  readonly osVersion: string | null
  readonly browser: string | null
  readonly browserVersion: string | null
  /** Of a phone or a tablet. */
  readonly model: string | null
}

/** The operating system and the browser that a user-agent text names, as far as it tells the truth. */
export function describeUserAgent(userAgent: string, touchPoints = 0): BrowserFacts {
  const [browser, browserVersion] = browserOf(userAgent)
  return { ...systemOf(userAgent, touchPoints), browser, browserVersion }
}

/** Browsers on a newer macOS still name this one. */
const frozenMacVersions = ['10.15', '10.15.7']

// the first that matches; several browsers name Chrome or Safari beside themselves
const browsers: readonly (readonly [string, RegExp])[] = [
  ['Chromium', /^(?=.*\bOrmelo\/).*\bChrome\/([\d.]+)/],
  ['Edge', /\b(?:Edg|EdgA|EdgiOS)\/([\d.]+)/],
  ['Opera', /\bOPR\/([\d.]+)/],
  ['Samsung Internet', /\bSamsungBrowser\/([\d.]+)/],
  ['Chrome', /\bCriOS\/([\d.]+)/],
  ['Firefox', /\b(?:FxiOS|Firefox)\/([\d.]+)/],
  ['Chrome', /\bChrome\/([\d.]+)/],
  ['Safari', /\bVersion\/([\d.]+).*\bSafari\//],
  ['WebKit', /\b(?:iPhone|iPad|iPod)\b.*AppleWebKit()/],
]

function browserOf(userAgent: string): readonly [string | null, string | null] {
  for (const [name, pattern] of browsers) {
    const match = pattern.exec(userAgent)
    if (match) return [name, match[1] || null]
  }
  return [null, null]
}

function systemOf(userAgent: string, touchPoints: number): Pick<BrowserFacts, 'os' | 'osVersion' | 'model'> {
  const apple = /(iPhone|iPad|iPod).* OS ([\d_]+)/.exec(userAgent)
  if (apple) {
    const [, device = '', version = ''] = apple
    return { os: device === 'iPad' ? 'iPadOS' : 'iOS', osVersion: dotted(version), model: device }
  }
  const android = /Android ([\d.]+)(?:; ([^;)]+))?/.exec(userAgent)
  if (android) {
    const model = android[2]?.replace(/ Build\/.*$/, '').trim()
    return { os: 'Android', osVersion: android[1] ?? null, model: model && model !== 'K' ? model : null }
  }
  const windows = /Windows NT ([\d.]+)/.exec(userAgent)?.[1]
  if (windows) return { os: 'Windows', osVersion: windows === '10.0' ? '10' : windows, model: null }

  const mac = /Mac OS X ([\d_.]+)/.exec(userAgent)?.[1]
  if (mac) {
    // an iPad asks for the pages of a Mac, which has no touch screen
    if (touchPoints > 1) return { os: 'iPadOS', osVersion: null, model: null }
    const version = dotted(mac)
    return { os: 'macOS', osVersion: frozenMacVersions.includes(version) ? null : version, model: null }
  }
  const os = userAgent.includes('CrOS') ? 'ChromeOS' : userAgent.includes('Linux') ? 'Linux' : null
  return { os, osVersion: null, model: null }
}

function dotted(version: string): string {
  return version.replaceAll('_', '.')
}
