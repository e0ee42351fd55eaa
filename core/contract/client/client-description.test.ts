import { expect, it } from 'vitest'
import { ClientInfo } from '../records/activity-records.ts'
import { trainerFamilyOf } from '../records/trainer-family.ts'
import { describeClient } from './client-description.ts'
import { readClientHints } from './client-hints.ts'
import { describeUserAgent } from './user-agent.ts'

it('user agents name their system and browser', () => {
  const chrome = 'AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36'
  const safari = 'AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.4 Safari/605.1.15'
  const mac = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)'
  const cases: [string, number, (string | null)[]][] = [
    [`${mac} ${safari}`, 5, ['iPadOS', null, 'Safari', '17.4', null]],
    [`${mac} ${chrome} Edg/140.1`, 0, ['macOS', null, 'Edge', '140.1', null]],
    ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_14_6)', 0, ['macOS', '10.14.6', null, null, null]],
    [
      'Mozilla/5.0 (iPad; CPU OS 16_6 like Mac OS X) AppleWebKit/605',
      5,
      ['iPadOS', '16.6', 'WebKit', null, 'iPad'],
    ],
    [
      `Mozilla/5.0 (Linux; Android 14; Pixel 8 Build/UD1A) ${chrome}`,
      5,
      ['Android', '14', 'Chrome', '140.0.0.0', 'Pixel 8'],
    ],
    [`Mozilla/5.0 (Linux; Android 10; K) ${chrome}`, 5, ['Android', '10', 'Chrome', '140.0.0.0', null]],
    [
      `Mozilla/5.0 (Windows NT 10.0; Win64; x64) ${chrome}`,
      0,
      ['Windows', '10', 'Chrome', '140.0.0.0', null],
    ],
    ['Chrome/140.0.1 Ormelo/1.2.0', 0, [null, null, 'Chromium', '140.0.1', null]],
    [
      'Mozilla/5.0 (X11; Linux x86_64; rv:130.0) Gecko/20100101 Firefox/130.0',
      0,
      ['Linux', null, 'Firefox', '130.0', null],
    ],
  ]
  for (const [userAgent, touchPoints, [os, osVersion, browser, browserVersion, model]] of cases) {
    expect(describeUserAgent(userAgent, touchPoints)).toEqual({
      os,
      osVersion,
      browser,
      browserVersion,
      model,
    })
  }
})

it('a description joins what the application, the browser and its hints know', async () => {
  const hints = await readClientHints({
    userAgentData: {
      platform: 'Windows',
      getHighEntropyValues: async () => ({
        platformVersion: '15.0.0',
        architecture: 'arm',
        bitness: '64',
        fullVersionList: [
          { brand: 'Not;A Brand', version: '99' },
          { brand: 'Microsoft Edge', version: '140.2' },
        ],
      }),
    },
  })
  expect(hints).toEqual({ osVersion: '11', arch: 'arm64', browser: 'Edge', browserVersion: '140.2' })
  expect(await readClientHints({ userAgentData: { getHighEntropyValues: () => Promise.reject() } })).toEqual(
    {},
  )

  const runtime = { shell: 'desktop', shellVersion: '1.0', os: 'Windows', osVersion: '', arch: '' } as const
  const info = {
    name: 'Ormelo',
    version: '1.0',
    build: '',
    platform: 'windows',
    isPackaged: true,
    server: '',
    hasServer: true,
    installId: 'ins',
    runtime,
  } as const
  const described = describeClient(info, { userAgent: '', hints, locale: 'de-DE' })
  expect(described).toMatchObject({
    os: 'Windows',
    osVersion: '11',
    arch: 'arm64',
    build: null,
    locale: 'de-DE',
  })
  expect(ClientInfo.safeParse(described).success).toBe(true)
})

it('a trainer is known by its names', () => {
  const cases = {
    'KICKR CORE': 'wahoo-kickr',
    'Van Rysel D500': 'decathlon',
    'NEO 2T': 'tacx',
    Neon: 'other',
  }
  for (const [name, family] of Object.entries(cases)) expect(trainerFamilyOf({ name })).toBe(family)
})
