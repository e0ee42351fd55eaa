import { expect, it } from 'vitest'
import { changeRuleSays, notNowEffect } from './change-rule-words.ts'

it.each([
  ['ftp.provisional', 180, 'Nothing changes. Ormelo asks again if your next three rides also feel hard.'],
  ['ftp.provisional', 210, 'Nothing changes. Ormelo asks again if your next three rides also feel easy.'],
  ['ftp.proposal', 180, 'Nothing changes.'],
] as const)('says what comes of a “Not now” to %s of %i W', (rule, to, words) => {
  expect(notNowEffect({ rule, ftp: { from: 200, to } })).toBe(words)
})

it.each([
  ['J2', {}, /^Until you’re cleared for harder work, every hard ride becomes an easy one/],
  ['T2', { mode: 'tired' }, /^When tiredness cost you a hard ride/],
  ['L5', { mode: 'busy' }, /^After time off, hard efforts feel harder than usual/],
  ['F7', {}, /a ramp test shows whether your FTP has moved/],
] as const)('tells why %s changed a ride', (rule, reason, words) => {
  const [date, today] = ['2027-01-06', '2027-01-05']
  expect(changeRuleSays({ rule, reason, date, today, state: 'made', kind: 'easier' })).toMatch(words)
})

it.each([
  ['F6', /^When the targets feel too high/],
  ['ftp.proposal', /^Your recent efforts point to an FTP of about 219 W/],
] as const)('tells why %s lowered the FTP', (rule, words) => {
  const [date, today, ftp] = ['2027-01-06', '2027-01-06', { from: 230, to: 219 }]
  expect(changeRuleSays({ rule, ftp, date, today, reason: {}, state: 'made', kind: 'range' })).toMatch(words)
})
