/*
 * Pins down how edits of a draft behave at their edges: cues that follow their steps, lengths and
 * targets that stop at limits, and shuffles that repeat for the same seed. Drafts are built from
 * plain steps by small helpers, and the results are compared as lists of lengths, steps or cue
 * texts. Checks with toBe on a draft are about identity: an edit without effect must return the
 * very same object, not an equal copy.
 */
import { describe, expect, it } from 'vitest'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import {
  allowedIntensityShift,
  flattenRamps,
  setIntensityTo,
  setStepsCadence,
  shiftIntensityBy,
  shiftRampEndBy,
} from './draft-intensity.ts'
import { clampLengthDelta, resizeStepsBy, resizeStepsTo } from './draft-lengths.ts'
import { deleteSteps, duplicateSteps, moveSteps, splitSteps } from './draft-structure.ts'
import { fitDraftLength } from './fit-draft-length.ts'
import { maxShuffleCount, shuffleSpread, shuffleSteps } from './shuffle-steps.ts'
import { draftFromSteps, draftSeconds, draftTexts, type WorkoutDraft } from './workout-draft.ts'

const steady = (seconds: number, pct = 100): WorkoutStep => ({ kind: 'steady', seconds, pct })
const ramp = (seconds: number, fromPct: number, toPct: number): WorkoutStep => ({
  kind: 'ramp',
  seconds,
  fromPct,
  toPct,
})
/**
 * Stores its own floor and ceiling, so a shift has to move the band along with the plan.
 */
const heart: WorkoutStep = {
  kind: 'heart',
  seconds: 600,
  pct: 70,
  planPct: 100,
  floorPct: 75,
  ceilingPct: 105,
}
const draftOf = (...steps: readonly WorkoutStep[]) => draftFromSteps(steps, [])
const lengths = (draft: WorkoutDraft | undefined) => draft?.steps.map((step) => step.seconds)

describe('cues', () => {
  it('follow their steps', () => {
    const draft = draftFromSteps(
      [steady(60), steady(30), steady(60)],
      [
        { atSeconds: 70, message: 'b' },
        { atSeconds: 500, message: 'late' },
        { atSeconds: 0, message: 'a' },
      ],
    )
    // Turns cues back into seconds from the start of the workout, so that one string shows both
    // the step a cue belongs to and its offset.
    const texts = (changed: WorkoutDraft) =>
      draftTexts(changed).map((text) => `${text.atSeconds} ${text.message}`)
    // The texts come back in order of time, and the one at 500 lands on 149, the last second of a
    // workout of 150.
    expect(texts(draft)).toEqual(['0 a', '70 b', '149 late'])
    expect(texts(moveSteps(draft, [1], 0).draft)).toEqual(['10 b', '30 a', '149 late'])
    // The copy of the middle step starts at 150 and brings its own cue at offset 10, hence 160.
    expect(texts(duplicateSteps(draft, [1], 3).draft)).toEqual(['0 a', '70 b', '149 late', '160 b'])
    expect(texts(splitSteps(draft, [1]).draft)).toEqual(['0 a', '70 b', '149 late'])
    expect(texts(deleteSteps(draft, [1]))).toEqual(['0 a', '119 late'])
  })
})

describe('lengths', () => {
  it('stay inside the room of the workout', () => {
    // These add up to 8990, which leaves 10 seconds: all of it for one step, or 5 each for two.
    const almostFull = draftOf(steady(8900), steady(50), steady(40))
    expect(clampLengthDelta(almostFull, [2], 20)).toBe(10)
    expect(clampLengthDelta(almostFull, [1, 2], 20)).toBe(5)
    expect(lengths(resizeStepsTo(almostFull, [1, 2], 600))).toEqual([8900, 50, 50])
    // two lengths off the grid, each of which grows by more than the change
    const offGrid = draftOf(steady(8973), steady(8), steady(8))
    // Growing by 5 would take both steps of 8 to 15 on the grid, 9003 seconds in total, so the
    // change has to be given up.
    expect(draftSeconds(resizeStepsBy(offGrid, [1, 2], 5))).toBeLessThanOrEqual(9000)
    expect(resizeStepsBy(offGrid, [], 60)).toBe(offGrid)
  })

  it('never fall below the shortest step', () => {
    const draft = draftOf(steady(40), steady(20))
    // The step of 40 can lose 35 before it reaches 5; the step of 20 gets there earlier and stays.
    expect(clampLengthDelta(draft, [0, 1], -60)).toBe(-35)
    expect(lengths(resizeStepsBy(draft, [0, 1], -60))).toEqual([5, 5])
  })

  it('fit a total by taking from easy riding first', () => {
    const draft = draftOf(steady(600, 60), steady(300, 100), steady(600, 55), steady(60, 120))
    // Of two equally long easy steps the later one takes all of the extra 240 seconds.
    expect(lengths(fitDraftLength(draft, 1800, [1], false))).toEqual([600, 300, 840, 60])
    // Of the 360 seconds to lose, the later easy step gives 300, down to half its length, and the
    // earlier one the other 60.
    expect(lengths(fitDraftLength(draft, 1200, [1], false))).toEqual([540, 300, 300, 60])
    expect(fitDraftLength(draft, 1560, [1], false)).toBe(draft)
    const hard = draftOf(...Array.from({ length: 20 }, () => steady(10)))
    // Each of the 20 steps has 5 seconds to give and 95 are needed. Equal shares round down to 4,
    // and the missing 15 come one by one from the last 15 steps.
    expect(lengths(fitDraftLength(hard, 105, [], false))).toEqual([...Array(5).fill(6), ...Array(15).fill(5)])
    // Twenty steps of at least 5 seconds can't go below 100.
    expect(fitDraftLength(hard, 95, [], false)).toBeUndefined()
    // With every step protected, the length can only be had when the last argument lets protected
    // steps give as well.
    expect(fitDraftLength(hard, 150, [...hard.steps.keys()], false)).toBeUndefined()
    expect(draftSeconds(fitDraftLength(hard, 150, [...hard.steps.keys()], true)!)).toBe(150)
  })
})

describe('intensity', () => {
  it('shifts as far as the limits let it', () => {
    const draft = draftOf(steady(60, 190), ramp(60, 50, 80), heart, { kind: 'free', seconds: 60 })
    // The step at 190 has 10 left below the maximum of 200 and holds back the ramp too.
    expect(allowedIntensityShift(draft, [0, 1], 20)).toBe(10)
    expect(allowedIntensityShift(draft, [1, 2], -30)).toBe(-20)
    expect(allowedIntensityShift(draft, [3], -30)).toBe(0)
    expect(shiftIntensityBy(draft, [0, 1, 2, 3], 10).steps).toEqual([
      steady(60, 200),
      ramp(60, 60, 90),
      { ...heart, planPct: 105, floorPct: 80, ceilingPct: 105 },
      { kind: 'free', seconds: 60 },
    ])
    // The start moves by 20 from 50 to 70, and the end moves by the same 20.
    expect(setIntensityTo(draft, [1], 70).steps[1]).toEqual(ramp(60, 70, 100))
    expect(setIntensityTo(draft, [0], 190)).toBe(draft)
  })

  it('brings the usual band of power of a held step back with its plan', () => {
    const { floorPct: _floor, ceilingPct: _ceiling, ...usual } = heart
    const draft = draftOf({ ...usual, planPct: 65 })
    // Without stored edges only the plan changes, so going down and up by 30 must leave no floor
    // or ceiling behind in the step.
    const lowered = shiftIntensityBy(draft, [0], -30)
    expect(shiftIntensityBy(lowered, [0], 30).steps).toEqual(draft.steps)
  })

  it('turns steady steps into ramps and back', () => {
    const draft = setStepsCadence(draftOf(steady(60, 60)), [0], 90.4)
    // The cadence of 90.4 was rounded to 90 and has to survive the change of kind in both
    // directions.
    const tilted = shiftRampEndBy(draft, [0], 'to', 10)
    expect(tilted.steps).toEqual([{ ...ramp(60, 60, 70), cadenceRpm: 90 }])
    expect(shiftRampEndBy(tilted, [0], 'to', -10).steps).toEqual(draft.steps)
    expect(flattenRamps(tilted, [0]).steps).toEqual(draft.steps)
    expect(setStepsCadence(draft, [0], undefined).steps).toEqual([steady(60, 60)])
  })
})

describe('structure', () => {
  const five = draftOf(...[1, 2, 3, 4, 5].map((minutes) => steady(minutes * 60)))

  it('moves, deletes and copies', () => {
    expect(moveSteps(five, [1, 2], 4)).toMatchObject({ moved: [2, 3] })
    expect(lengths(moveSteps(five, [1, 2], 4).draft)).toEqual([60, 240, 120, 180, 300])
    // Position 2 lies inside the selected block, so the order doesn't change.
    expect(moveSteps(five, [1, 2], 2).draft).toBe(five)
    expect(deleteSteps(five, [0, 1, 2, 3, 4])).toBe(five)
    const nearlyFull = draftOf(steady(8000), steady(600), steady(300))
    // Only 100 seconds are free for copies of 600 and 300, which are squeezed in proportion and
    // rounded down to 65 and 30.
    expect(lengths(duplicateSteps(nearlyFull, [1, 2], 0).draft)).toEqual([65, 30, 8000, 600, 300])
    // Three seconds are left, less than the shortest step.
    expect(duplicateSteps(draftOf(steady(8997)), [0], 0)).toMatchObject({ inserted: [] })
  })

  it('splits a ramp along its slope', () => {
    // The step of 9 seconds is too short for two halves of 5 and stays whole, so only places 0 and
    // 1 are reported.
    const { draft, halves } = splitSteps(draftOf(ramp(15, 50, 80), steady(9)), [0, 1])
    expect(draft.steps).toEqual([ramp(10, 50, 70), ramp(5, 70, 80), steady(9)])
    expect(halves).toEqual([0, 1])
  })
})

describe('shuffleSteps', () => {
  // The two steps to shuffle last 902 seconds, off the grid of 5 on purpose.
  const draft = draftOf(steady(300, 60), ramp(600, 80, 88), steady(302, 80), steady(300, 60))
  const settings = { count: 6, seed: 7, lengthSpread: 0.5, targetSpreadPct: 10, keepInZone: true }

  it('gives the same random steps for the same seeds, inside their zone and as long as before', () => {
    const { draft: shuffled, made } = shuffleSteps(draft, [1, 2], settings)
    expect(made).toEqual([1, 2, 3, 4, 5, 6])
    expect(shuffled).toEqual(shuffleSteps(draft, [1, 2], settings).draft)
    expect(shuffled).not.toEqual(shuffleSteps(draft, [1, 2], { ...settings, seed: 8 }).draft)
    expect(draftSeconds(shuffled)).toBe(draftSeconds(draft))
    const pieces = shuffled.steps.slice(1, 7)
    expect(pieces.every((step) => step.kind === 'steady' && step.pct >= 75 && step.pct <= 89)).toBe(true)
    // The last piece is left out because it carries the 2 seconds that don't fit the grid;
    // otherwise the total couldn't stay the same.
    expect(pieces.slice(0, 5).every((step) => step.seconds % 5 === 0 && step.seconds >= 5)).toBe(true)
  })

  it('needs a run that is long enough', () => {
    // Steps 0 and 2 are not neighbours, so they form no run.
    expect(shuffleSteps(draft, [0, 2], settings).draft).toBe(draft)
    // Pieces last at least 5 seconds, so 24 seconds give at most 4, and the 6 asked for below give
    // none.
    expect(maxShuffleCount(draftOf(steady(24)), [0])).toBe(4)
    expect(shuffleSteps(draftOf(steady(24)), [0], settings).made).toEqual([])
    expect(shuffleSpread(draft, [1, 2])).toBe(2)
    expect(shuffleSpread(draft, [0])).toBe(14)
  })
})
