import { expect, it } from 'vitest'
import type { ErgIntroState } from '#core/contract/records/checkpoint-records.ts'
import { type ErgIntroEvent, ergIntroStart, nextErgIntro } from './erg-intro.ts'

const ride = (count: number, cadenceRpm: number): ErgIntroEvent[] =>
  Array.from({ length: count }, () => ({ type: 'second', cadenceRpm }))
const after = (events: readonly ErgIntroEvent[], pausesAlone = true): ErgIntroState =>
  events.reduce((state, event) => nextErgIntro(state, event, pausesAlone), ergIntroStart)
const varied = [...ride(10, 80), ...ride(1, 95)]
const resumed = (afterSeconds: number): ErgIntroEvent => ({ type: 'resumed', afterSeconds })

it.each<[string, ErgIntroState, Partial<ErgIntroState>]>([
  ['a steady cadence', after(ride(59, 90)), { part: 'hold', partSeconds: 59 }],
  ['a varied one', after(varied), { part: 'pause', last: { part: 'hold', ended: 'cadence', seconds: 11 } }],
  [
    'too long a steady one',
    after(ride(60, 90)),
    { part: 'pause', last: { part: 'hold', ended: 'timed_out', seconds: 60 } },
  ],
  ['no pause by itself', after(varied, false), { part: 'done' }],
  [
    'a stop',
    after([...varied, ...ride(4, 90), { type: 'paused' }]),
    { part: 'resume', last: { part: 'pause', ended: 'paused', seconds: 4 } },
  ],
  [
    'a restart',
    after([...varied, { type: 'paused' }, resumed(7)]),
    { part: 'done', last: { part: 'resume', ended: 'resumed', seconds: 7 } },
  ],
  [
    'a late restart',
    after([...varied, { type: 'paused' }, resumed(31)]),
    { part: 'done', last: { part: 'resume', ended: 'timed_out', seconds: 31 } },
  ],
  ['enough of it', after([...ride(3, 90), { type: 'skip' }]), { part: 'done', skipped: true }],
])('after %s', (_, state, expected) => {
  expect(state).toMatchObject(expected)
})
