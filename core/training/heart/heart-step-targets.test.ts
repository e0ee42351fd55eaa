import { expect, it } from 'vitest'
import { heartStepTargets } from './heart-step-targets.ts'

const held = { kind: 'heart', seconds: 3000, pct: 65, planPct: 65 } as const

it('takes the held target where the step aims at zone 2, and the step’s own percentage elsewhere', () => {
  const zone = { fromBpm: 114, toBpm: 132 }
  expect(heartStepTargets(held, 200, 190)).toMatchObject({
    targetBpm: 124,
    zone,
    range: zone,
    ownRange: false,
  })
  expect(heartStepTargets({ ...held, pct: 75 }, 200, 190)).toMatchObject({ targetBpm: 143, range: zone })
  const narrow = heartStepTargets(held, 200, 190, { aim: 'middle', halfWidthBpm: 3 })
  expect(narrow).toMatchObject({ range: { fromBpm: 121, toBpm: 127 }, ownRange: true })
  // the ride never starts below the step's band
  expect(heartStepTargets({ ...held, planPct: 30 }, 200, 190).startWatts).toBe(80)
})

it('knows only the power without a maximum heart rate', () => {
  const power = { startWatts: 130, floorWatts: 80, ceilingWatts: 160 }
  expect(heartStepTargets(held, 200)).toEqual({ ...power, ownRange: false })
})
