import { clamp, roundTo } from '../../base/statistics.ts'
import { type FitMessage, numberOf } from './fit-messages.ts'
import type { RoutePoint } from './ride-file-import.ts'

const degreesPerSemicircle = 180 / 2 ** 31
const finestTolerance = 0.00001

export function routePositions(records: readonly FitMessage[]): RoutePoint[] {
  const positions: RoutePoint[] = []
  for (const { positionLat, positionLong } of records) {
    const latitude = numberOf(positionLat)
    const longitude = numberOf(positionLong)
    if (latitude === undefined || longitude === undefined) continue
    const position: RoutePoint = [latitude * degreesPerSemicircle, longitude * degreesPerSemicircle]
    if (isOnEarth(position)) positions.push(position)
  }
  return positions
}

/** Recorders that don't know where they are write zeros, which is in the sea. */
export function isOnEarth([latitude, longitude]: RoutePoint): boolean {
  const isSomewhere = latitude !== 0 || longitude !== 0
  return isSomewhere && Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180
}

/** The course of a ride in few points, its first and last among them. */
export function simplifyRoute(
  positions: readonly RoutePoint[],
  maxPoints = 200,
): readonly RoutePoint[] | undefined {
  const route: RoutePoint[] = []
  for (const position of positions) {
    const point: RoutePoint = [roundTo(position[0], 5), roundTo(position[1], 5)]
    const last = route.at(-1)
    if (!point.every(Number.isFinite) || (last?.[0] === point[0] && last[1] === point[1])) continue
    route.push(point)
  }
  if (route.length < 2) return undefined
  if (route.length <= maxPoints) return route
  const detail = douglasPeucker(route)
  let tolerance = finestTolerance
  let kept = route
  do {
    kept = route.filter((_, index) => detail[index]! > tolerance)
    tolerance *= 2
  } while (kept.length > maxPoints)
  return kept
}

/** Far more than any ride takes; a line made to be cut badly would take hours. */
const maxLooks = 50_000_000

/**
 * For each point the tolerance up to which the line needs it. Where a line is cut doesn't depend on the tolerance, so
 * one pass answers for all of them.
 */
function douglasPeucker(route: readonly RoutePoint[]): Float64Array {
  const detail = new Float64Array(route.length)
  const last = route.length - 1
  detail[0] = detail[last] = Number.POSITIVE_INFINITY
  const ranges: (readonly [from: number, to: number, detail: number])[] = [
    [0, last, Number.POSITIVE_INFINITY],
  ]
  let looks = 0
  // the longest ranges first, so that a line given up on has its whole shape
  for (let next = 0; next < ranges.length && looks < maxLooks; next += 1) {
    const [from, to, outer] = ranges[next]!
    looks += to - from
    let farthest = -1
    let distance = finestTolerance
    for (let index = from + 1; index < to; index += 1) {
      const own = distanceToSegment(route[index]!, route[from]!, route[to]!)
      if (own > distance) {
        distance = own
        farthest = index
      }
    }
    if (farthest === -1) continue
    const inner = Math.min(outer, distance)
    detail[farthest] = inner
    ranges.push([from, farthest, inner], [farthest, to, inner])
  }
  return detail
}

function distanceToSegment(point: RoutePoint, from: RoutePoint, to: RoutePoint): number {
  const dx = to[0] - from[0]
  const dy = to[1] - from[1]
  const px = point[0] - from[0]
  const py = point[1] - from[1]
  const lengthSquared = dx * dx + dy * dy
  const along = lengthSquared === 0 ? 0 : clamp((px * dx + py * dy) / lengthSquared, 0, 1)
  return Math.sqrt((px - along * dx) ** 2 + (py - along * dy) ** 2)
}
