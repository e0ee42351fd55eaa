import { expect, it } from 'vitest'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { zoneOfPct } from '#core/training/zones.ts'
import { courseAt, courseTarget, nextStep, rideOn, thisStep } from './ride-course.ts'

const numbers = (ftpWatts: number) => ({
  ftpWatts,
  holdHeartRate: false,
  heldTarget: { aim: 'middle' } as const,
})

it('announces the next step in the very watts that come', () => {
  const steps: WorkoutStep[] = [
    { kind: 'steady', seconds: 1, pct: 50 },
    { kind: 'ramp', seconds: 60, fromPct: 55, toPct: 95 },
  ]
  for (let ftpWatts = 150; ftpWatts < 350; ftpWatts += 1) {
    const course = courseAt(steps, 0, 95, numbers(ftpWatts))
    const next = nextStep(course, numbers(ftpWatts))
    const begun = rideOn(course, numbers(ftpWatts), undefined)
    expect(next?.fromWatts, `at an FTP of ${ftpWatts} W`).toBe(courseTarget(begun).watts)
    expect(thisStep(begun)).toEqual(next)
  }
})

it('is in the zone of the percentage, whatever the whole watts say', () => {
  for (let ftpWatts = 50; ftpWatts <= 700; ftpWatts += 1) {
    const zones = [75, 90, 105, 120].map((pct) => {
      const course = courseAt([{ kind: 'steady', seconds: 60, pct }], 0, 100, numbers(ftpWatts))
      return zoneOfPct(courseTarget(course).pct ?? 0)
    })
    expect(zones, `at an FTP of ${ftpWatts} W`).toEqual([3, 4, 5, 6])
  }
})
