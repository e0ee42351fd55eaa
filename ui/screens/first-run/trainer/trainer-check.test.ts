import { expect, it } from 'vitest'
import { observable } from '#core/base/observable-value.ts'
import type { LiveFrame, TrainerState } from '#core/devices/records.ts'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { createTrainerCheck, hasPassed } from './trainer-check.ts'

const range = { min: 25, max: 2000, step: 1 }
const ready: TrainerState = {
  available: true,
  controlled: false,
  mode: 'idle',
  capabilities: {
    powerTarget: true,
    resistanceTarget: true,
    spinDown: false,
    reportsPower: true,
    reportsCadence: true,
    powerRangeWatts: range,
  },
}

function check({ controllable = true } = {}) {
  const clock = createFakeClock()
  const frame = observable<LiveFrame | undefined>(undefined)
  const trainer = observable<TrainerState>({ ...ready, available: false })
  const asked: number[] = []
  const recorded: string[] = []
  let answer: () => Promise<void> = async () => {}
  const { state, retry, close } = createTrainerCheck({
    devices: {
      frame,
      trainer,
      control: {
        setErgTarget(watts) {
          asked.push(watts)
          return answer()
        },
        stop: async () => {},
      },
    },
    clock,
    controllable,
    startedAt: clock.now(),
    record: (name, { line = '' }) => recorded.push(`${name} ${line}`.trim()),
  })
  return {
    clock,
    state,
    retry,
    close,
    asked,
    recorded,
    pedal: (powerWatts: number) => frame.set({ timestamp: clock.now(), sources: {}, powerWatts }),
    connect: () => trainer.set(ready),
    /** What the trainer does with every request from now on. */
    answerWith(next: () => Promise<void>) {
      answer = next
    },
  }
}

it('passes on power and control alone, and drives the trainer at its lowest power', async () => {
  const { clock, state, pedal, connect, asked, recorded, close } = check()
  connect()
  await clock.advance(0)
  expect(state.get().control).toEqual({ at: 'works' })
  expect(hasPassed(state.get())).toBe(false)
  pedal(142.6)
  expect(hasPassed(state.get())).toBe(true)
  expect(state.get().announcement).toBe('Reading your power: 143 watts.')
  pedal(0)
  await clock.advance(4000)
  pedal(150)
  expect(state.get().announcement).toBe('Reading your power: 143 watts.')
  await clock.advance(1000)
  pedal(151)
  expect(state.get().announcement).toBe('151 watts.')
  expect(asked).toEqual([25])
  expect(recorded).toEqual(['check.passed control', 'first-watt', 'check.passed power'])
  close()
  expect(clock.pending()).toBe(0)
})

it('says when nothing comes, and takes it back when it does', async () => {
  const { clock, state, pedal } = check({ controllable: false })
  await clock.advance(20_000)
  expect(state.get()).toMatchObject({ noPower: true, control: { at: 'none' } })
  pedal(90)
  expect(state.get()).toMatchObject({ noPower: false, power: true })
  expect(hasPassed(state.get())).toBe(true)
})

it('believes the latest attempt to drive the trainer alone', async () => {
  const { clock, state, connect, retry, answerWith, recorded } = check()
  const silent = () => new Promise<void>(() => {})
  answerWith(silent)
  connect()
  await clock.advance(20_000)
  expect(state.get().control).toEqual({ at: 'trying', tries: 1, isStuck: true })

  let refuse = (_: Error) => {}
  answerWith(
    () =>
      new Promise((_, reject) => {
        refuse = reject
      }),
  )
  retry()
  const refuseSecond = refuse
  retry()
  refuseSecond(new Error('Late.'))
  await clock.advance(0)
  expect(state.get().control).toEqual({ at: 'trying', tries: 3 })
  refuse(new Error('No.'))
  await clock.advance(0)
  expect(state.get().control).toEqual({ at: 'refused', tries: 3, message: 'No.' })
  expect(recorded).toEqual(['check.failed control'])
})
