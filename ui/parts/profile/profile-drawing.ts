import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import type { PowerZoneNumber } from '#core/training/zones.ts'
import { type ProfileShape, profileShapes } from './profile-shapes.ts'

export interface ProfileBlock {
  readonly key: number
  readonly kind: ProfileShape['kind']
  readonly zone: PowerZoneNumber
  readonly path: string
  readonly radii: { readonly left: number; readonly right: number }
  /** Drawn as the band that the power may move in. */
  readonly held: boolean
  /** The top edge alone; a free block and a held band have none. */
  readonly top?: string
}

export interface ProfileLine {
  readonly key: number
  readonly x1: number
  readonly y1: number
  readonly x2: number
  readonly y2: number
}

export interface ProfileDrawing {
  readonly blocks: readonly ProfileBlock[]
  /** Between two steps of one colour. */
  readonly seams: readonly ProfileLine[]
  readonly outline: string
  readonly heldTargets: readonly ProfileLine[]
  readonly ftpY: number
  readonly duration: number
  readonly maxPct: number
  readonly scalePct: number
}

interface ProfileDrawingOptions {
  readonly scalePct?: number
  /** Steps that may still come, by key. */
  readonly hints?: ReadonlySet<number> | undefined
  readonly radius?: number | undefined
  readonly heldBand?: boolean
}

const narrowestRounded = 4

/** Lays the steps out in pixels. A corner is round only where its block stands above the neighbour. */
export function profileDrawing(
  steps: readonly WorkoutStep[],
  width: number,
  height: number,
  options: ProfileDrawingOptions = {},
): ProfileDrawing {
  const { shapes, duration, maxPct, scalePct: ownScalePct } = profileShapes(steps)
  const scalePct = options.scalePct ?? ownScalePct
  const radius = options.radius ?? (height < 70 ? 4 : 6)
  // hundredths are fine enough, and long numbers make long paths slow to write and to read
  const toPixels = (value: number) => hundredths((value / 100) * height * (ownScalePct / scalePct))
  const toX = (second: number) => hundredths((second / Math.max(1, duration)) * width)

  const placed = shapes.map((shape, index) => {
    const before = shapes[index - 1]
    const after = shapes[index + 1]
    const [left, right] = [toPixels(shape.left), toPixels(shape.right)]
    return {
      shape,
      x0: toX(shape.x),
      x1: toX(shape.x + shape.width),
      yLeft: hundredths(height - left),
      yRight: hundredths(height - right),
      riseLeft: before ? left - toPixels(before.right) : radius,
      riseRight: after ? right - toPixels(after.left) : radius,
    }
  })

  const blocks = placed.map((place): ProfileBlock => {
    const { shape, x0, x1 } = place
    const base = { key: shape.key, kind: shape.kind, zone: shape.zone, held: shape.held !== undefined }
    if (shape.held && options.heldBand) {
      const bottom = height - toPixels(shape.held.floor)
      const top = height - toPixels(shape.held.ceiling)
      const r = Math.max(0, Math.min(radius, (x1 - x0) / 2, bottom - top))
      const edge = topEdge({ x0, x1, yLeft: top, yRight: top, left: r, right: r })
      return {
        ...base,
        path: `M ${x0} ${bottom} L ${edge} L ${x1} ${bottom} Z`,
        radii: { left: r, right: r },
      }
    }
    if (shape.kind === 'free') {
      const path = `M ${x0} ${height} L ${x0} ${place.yLeft} L ${x1} ${place.yRight} L ${x1} ${height} Z`
      return { ...base, path, radii: { left: 0, right: 0 } }
    }
    // nobody sees the corners of a block this narrow, and long workouts have hundreds of them
    const roomForCorners = x1 - x0 < narrowestRounded ? 0 : (x1 - x0) / 2
    const rounded = (rise: number) => Math.max(0, Math.min(rise, radius, roomForCorners))
    const radii = { left: rounded(place.riseLeft), right: rounded(place.riseRight) }
    const edge = topEdge({ ...place, ...radii })
    return {
      ...base,
      path: `M ${x0} ${height} L ${edge} L ${x1} ${height} Z`,
      radii,
      top: `M ${edge}`,
    }
  })

  const seams = placed.slice(1).flatMap(({ shape, x0, yLeft }, index) => {
    const before = placed[index]!
    const joined =
      shape.zone === before.shape.zone &&
      [shape, before.shape].every(({ kind, key }) => kind !== 'free' && !options.hints?.has(key))
    return joined
      ? [{ key: shape.key, x1: x0, y1: Math.max(before.yRight, yLeft) + 1, x2: x0, y2: height }]
      : []
  })

  return {
    blocks,
    seams,
    outline: placed
      .map(({ x0, x1, yLeft, yRight }, index) => `${index ? 'L' : 'M'} ${x0} ${yLeft} L ${x1} ${yRight}`)
      .join(' '),
    heldTargets: options.heldBand
      ? []
      : placed.flatMap(({ shape, x0, x1, yLeft }) => {
          const y = (yLeft + height) / 2
          return shape.held ? [{ key: shape.key, x1: x0, y1: y, x2: x1, y2: y }] : []
        }),
    ftpY: height - (100 / scalePct) * height,
    duration,
    maxPct,
    scalePct,
  }
}

/** A top edge from left to right, its corners rounded by `left` and `right`. */
function topEdge(edge: {
  readonly x0: number
  readonly x1: number
  readonly yLeft: number
  readonly yRight: number
  readonly left: number
  readonly right: number
}): string {
  const { x0, x1, yLeft, yRight, left, right } = edge
  const slope = (yRight - yLeft) / (x1 - x0 || 1)
  if (left === 0 && right === 0) return `${x0} ${yLeft} L ${x1} ${yRight}`
  const from = `${x0} ${hundredths(yLeft + left)} Q ${x0} ${yLeft} ${hundredths(x0 + left)} ${hundredths(yLeft + slope * left)}`
  const to = `L ${hundredths(x1 - right)} ${hundredths(yRight - slope * right)} Q ${x1} ${yRight} ${x1} ${hundredths(yRight + right)}`
  return `${from} ${to}`
}

function hundredths(value: number): number {
  return Math.round(value * 100) / 100
}
