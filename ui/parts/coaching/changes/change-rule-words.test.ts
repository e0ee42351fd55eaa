import { expect, it } from 'vitest'
import { notNowEffect } from './change-rule-words.ts'

it.each([
  ['ftp.provisional', 180, 'Nothing changes. Ormelo asks again if your next three rides also feel hard.'],
  ['ftp.provisional', 210, 'Nothing changes. Ormelo asks again if your next three rides also feel easy.'],
  ['ftp.proposal', 180, 'Nothing changes.'],
] as const)('says what comes of a “Not now” to %s of %i W', (rule, to, words) => {
  expect(notNowEffect({ rule, ftp: { from: 200, to } })).toBe(words)
})
