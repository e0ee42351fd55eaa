import type { RideSample } from '../../contract/records/ride-records.ts'
import type { CoursePoint } from './ride-file-import.ts'
import type { RidePoint } from './ride-points.ts'

/** Distance and altitude at every sample, for a ride whose file knows its hills. */
export function buildCourse(
  points: readonly RidePoint[],
  samples: readonly RideSample[],
): CoursePoint[] | undefined {
  const isMostlyKnown = (field: Field) =>
    points.filter((point) => point[field] !== undefined).length >= points.length / 2
  if (!isMostlyKnown('altitudeM')) return undefined
  const altitudeAt = interpolation(points, 'altitudeM')
  const distanceAt = isMostlyKnown('distanceM') ? interpolation(points, 'distanceM') : undefined

  const course: CoursePoint[] = []
  let index = 0
  let odometer = 0
  samples.forEach((sample, place) => {
    while (index + 1 < points.length && points[index + 1]!.at <= sample.timestamp) index += 1
    odometer += metersSince(samples[place - 1], sample)
    const distanceM = distanceAt ? distanceAt(index, sample.timestamp) : odometer
    if (distanceM === undefined) return
    const altitudeM = altitudeAt(index, sample.timestamp)
    course.push(altitudeM === undefined ? { t: sample.t, distanceM } : { t: sample.t, distanceM, altitudeM })
  })
  return course.length > 0 ? course : undefined
}

type Field = 'distanceM' | 'altitudeM'

/** Between the points around a time that know the field; `index` is the last point at or before it. */
function interpolation(points: readonly RidePoint[], field: Field) {
  const later = nextKnown(points, field)
  return (index: number, time: number): number | undefined => {
    const before = points[index]?.[field] === undefined ? points[index - 1] : points[index]
    const after = points[later[index]!]
    const from = before?.[field]
    const to = after?.[field]
    if (!before || !after || from === undefined || to === undefined) return from ?? to
    return from + ((to - from) * (time - before.at)) / (after.at - before.at)
  }
}

/** For each point the place of the next one that knows the field: searching anew each time would take forever. */
function nextKnown(points: readonly RidePoint[], field: Field): Int32Array {
  const places = new Int32Array(points.length)
  let next = points.length
  for (let index = points.length - 1; index >= 0; index -= 1) {
    places[index] = next
    if (points[index]![field] !== undefined) next = index
  }
  return places
}

function metersSince(before: RideSample | undefined, sample: RideSample): number {
  return before?.speedKph !== undefined && before.t === sample.t - 1 ? before.speedKph / 3.6 : 0
}
