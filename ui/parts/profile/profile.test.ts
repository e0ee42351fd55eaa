import { describe, expect, it } from 'vitest'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { profileDrawing } from './profile-drawing.ts'
import { profileLabel } from './profile-label.ts'
import { profileScale } from './profile-scale.ts'
import { profileShapes } from './profile-shapes.ts'
import { powerColumns, type RiddenPower, riddenAreas, tracePaths } from './ridden-power.ts'

const steady = (seconds: number, pct: number): WorkoutStep => ({ kind: 'steady', seconds, pct })

describe('the plan', () => {
  it('scales to its highest target, but never below 110 %', () => {
    const heart: WorkoutStep = { kind: 'heart', seconds: 60, pct: 70, planPct: 65 }
    const cases: [WorkoutStep[], number][] = [
      [[steady(60, 95)], 110],
      [[steady(60, 150)], 150],
      [[{ kind: 'ramp', seconds: 60, fromPct: 40, toPct: 130 }], 130],
      [[heart], 110],
      [[{ kind: 'free', seconds: 60 }], 110],
    ]
    for (const [steps, scale] of cases) expect(profileShapes(steps).scalePct).toBe(scale)
    expect(profileShapes([steady(60, 80)], { headroomPct: 10 }).scalePct).toBeCloseTo(110)
    expect(profileShapes([heart]).maxPct).toBe(65)
  })

  it('leaves out steps without a length, and keeps the keys of the others', () => {
    const { shapes, duration } = profileShapes([steady(60, 50), steady(0, 90), steady(30, 70)])
    expect(shapes.map(({ key, x }) => [key, x])).toEqual([
      [0, 0],
      [2, 60],
    ])
    expect(duration).toBe(90)
  })

  it('rounds a corner only above the neighbour, and parts steps of one colour', () => {
    const drawing = profileDrawing([steady(60, 60), steady(60, 100), steady(60, 95)], 300, 110, {
      scalePct: 110,
    })
    expect(drawing.blocks.map(({ radii }) => [radii.left, radii.right])).toEqual([
      [6, 0],
      [6, 5],
      [0, 6],
    ])
    expect(drawing.seams).toEqual([{ key: 2, x1: 200, y1: 16, x2: 200, y2: 110 }])
    expect(drawing.ftpY).toBe(10)
    const free = profileDrawing([{ kind: 'free', seconds: 60 }, steady(60, 50)], 100, 44)
    expect([free.seams, free.blocks[0]?.top]).toEqual([[], undefined])
  })

  it('draws a held heart rate as its line, or as the band its power may move in', () => {
    const steps: WorkoutStep[] = [
      { kind: 'heart', seconds: 60, pct: 70, planPct: 55, floorPct: 44, ceilingPct: 66 },
    ]
    const line = profileDrawing(steps, 100, 110)
    expect(line.heldTargets).toEqual([{ key: 0, x1: 0, y1: 82.5, x2: 100, y2: 82.5 }])
    const band = profileDrawing(steps, 100, 110, { heldBand: true })
    expect(band.blocks[0]?.path).toMatch(/^M 0 66 L 0 50 Q 0 44 /)
    expect(band.heldTargets).toEqual([])
  })
})

describe('the ride', () => {
  const ride = (watts: RiddenPower['watts']): RiddenPower => ({ watts, ftp: 200, smoothSeconds: 1 })

  it('is smoothed over each column, with gaps where nothing was read', () => {
    const columns = powerColumns(ride([100, 100, 200, 200, undefined, undefined, undefined, 200]), 8, 4)
    expect(columns.map((column) => column && Math.round(column.pct))).toEqual([75, 75, undefined, 100])
    expect(powerColumns(ride([100, 100]), 8, 4)).toHaveLength(1)
    expect(powerColumns({ watts: [100], ftp: 0 }, 8, 4)).toEqual([])
  })

  it('is cut into areas by zone and into lines by gap', () => {
    const frame = { duration: 40, width: 40, height: 100, scalePct: 110 }
    const watts = [...Array(20).fill(100), undefined, undefined, undefined, ...Array(17).fill(200)]
    expect(riddenAreas(ride(watts), frame).map(({ zone }) => zone)).toEqual([1, 4])
    expect(tracePaths(ride(watts), frame)).toHaveLength(2)
    // the narrow steps on the way up belong to what comes after them
    const rise = [...Array(20).fill(90), 130, 160, ...Array(18).fill(200)]
    expect(riddenAreas({ ...ride(rise), smoothSeconds: 0 }, frame).map(({ zone }) => zone)).toEqual([1, 4])
  })

  it('raises the scale to its peak, up to 250 %', () => {
    expect([150, 300, 900].map((peak) => profileScale([steady(60, 80)], ride([peak])))).toEqual([
      110, 150, 250,
    ])
  })

  it('is told from its plan by half a second', () => {
    const plan = { duration: 3600, maxPct: 95.4 }
    expect(profileLabel('plan', plan, 0, false)).toBe('Workout profile: 1 h, up to 95% of FTP')
    expect(profileLabel('ridden', plan, 3599.6, false)).toBe('Ridden: 1 h, the whole workout')
    expect(profileLabel('ridden', plan, 1800, true)).toBe('Ridden: 30 min of 1 h, cut short')
    expect(profileLabel('traced', undefined, 1800, false)).toBe('Ride profile: 30 min, no workout')
  })
})
