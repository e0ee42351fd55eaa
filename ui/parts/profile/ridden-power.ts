import { clamp } from '#core/base/statistics.ts'
import { type PowerZoneNumber, zoneOfPct } from '#core/training/zones.ts'

/** What was ridden, one reading for each interval. */
export interface RiddenPower {
  readonly watts: readonly (number | undefined)[]
  readonly ftp: number
  readonly secondsPerReading?: number
  readonly smoothSeconds?: number
}

/** Smoothed power over one pixel; nothing where the ride has no reading. */
type PowerColumn = { readonly x0: number; readonly x1: number; readonly pct: number } | undefined

interface RiddenArea {
  readonly zone: PowerZoneNumber
  readonly path: string
}

interface Frame {
  readonly duration: number
  readonly width: number
  readonly height: number
  readonly scalePct: number
}

export function riddenSeconds(ridden: RiddenPower | undefined): number {
  return ridden ? ridden.watts.length * (ridden.secondsPerReading ?? 1) : 0
}

export function powerColumns(ridden: RiddenPower, duration: number, width: number): readonly PowerColumn[] {
  const { watts, ftp, secondsPerReading: interval = 1, smoothSeconds = 15 } = ridden
  if (!(ftp > 0 && watts.length > 0 && duration > 0 && interval > 0)) return []
  const count = Math.max(1, Math.round(width))
  const halfWindow = Math.max(smoothSeconds, Math.ceil(duration / count))
  const { sumOf, countOf } = runningTotals(watts)
  const columns: PowerColumn[] = []
  for (let column = 0; column < count; column += 1) {
    const start = Math.floor((column * duration) / count)
    const first = Math.floor(start / interval)
    if (first >= watts.length) break
    const end = Math.max(start + 1, Math.floor(((column + 1) * duration) / count))
    const last = Math.min(watts.length, Math.max(first + 1, Math.ceil(end / interval)))
    if (countOf(first, last) === 0) {
      columns.push(undefined)
      continue
    }
    const from = Math.max(0, Math.floor((start - halfWindow) / interval))
    const to = Math.min(watts.length, Math.ceil((end + halfWindow) / interval))
    columns.push({
      x0: (start / duration) * width,
      x1: (Math.min(end, last * interval) / duration) * width,
      pct: (sumOf(from, to) / countOf(from, to) / ftp) * 100,
    })
  }
  return columns
}

/** The ridden power as areas in its zones' colours. */
export function riddenAreas(ridden: RiddenPower, frame: Frame): readonly RiddenArea[] {
  const { height } = frame
  return runsOf(powerColumns(ridden, frame.duration, frame.width)).flatMap((run) =>
    withoutBlips(zoneSegments(run)).map(({ zone, columns }) => {
      const edge = columns.map((column) => {
        const y = yOf(column.pct, frame)
        return `L ${column.x0} ${y} L ${column.x1} ${y}`
      })
      return {
        zone,
        path: `M ${columns[0]!.x0} ${height} ${edge.join(' ')} L ${columns.at(-1)!.x1} ${height} Z`,
      }
    }),
  )
}

/** The ridden power as one line for each stretch without a gap. */
export function tracePaths(ridden: RiddenPower, frame: Frame): readonly string[] {
  return runsOf(powerColumns(ridden, frame.duration, frame.width))
    .filter((run) => run.length > 1)
    .map((run) =>
      run
        .map(
          (column, index) => `${index ? 'L' : 'M'} ${(column.x0 + column.x1) / 2} ${yOf(column.pct, frame)}`,
        )
        .join(' '),
    )
}

type ReadColumn = NonNullable<PowerColumn>

interface Segment {
  readonly zone: PowerZoneNumber
  readonly columns: readonly ReadColumn[]
}

const blipWidth = 4

function yOf(pct: number, { height, scalePct }: Frame): number {
  return height - (clamp(pct, 0, scalePct) / scalePct) * height
}

function runsOf(columns: readonly PowerColumn[]): readonly (readonly ReadColumn[])[] {
  const runs: ReadColumn[][] = [[]]
  for (const column of columns) {
    if (column) runs.at(-1)!.push(column)
    else runs.push([])
  }
  return runs.filter((run) => run.length > 0)
}

function zoneSegments(run: readonly ReadColumn[]): readonly Segment[] {
  return joined(run.map((column) => ({ zone: zoneOfPct(column.pct), columns: [column] })))
}

/** A narrow step on a rise or a fall says nothing of its own: it joins the segment that follows. */
function withoutBlips(segments: readonly Segment[]): readonly Segment[] {
  const kept: Segment[] = []
  let carried: readonly ReadColumn[] = []
  segments.forEach((segment, index) => {
    const columns = [...carried, ...segment.columns]
    const before = kept.at(-1)
    const after = segments[index + 1]
    const between = before && after && (segment.zone - before.zone) * (after.zone - segment.zone) > 0
    const isBlip = between && columns.at(-1)!.x1 - columns[0]!.x0 < blipWidth
    carried = isBlip ? columns : []
    if (!isBlip) kept.push({ zone: segment.zone, columns })
  })
  return joined(kept)
}

function joined(segments: readonly Segment[]): readonly Segment[] {
  const kept: { zone: PowerZoneNumber; columns: ReadColumn[] }[] = []
  for (const { zone, columns } of segments) {
    const last = kept.at(-1)
    if (last?.zone === zone) last.columns.push(...columns)
    else kept.push({ zone, columns: [...columns] })
  }
  return kept
}

function runningTotals(watts: RiddenPower['watts']) {
  const sums = new Float64Array(watts.length + 1)
  const counts = new Uint32Array(watts.length + 1)
  watts.forEach((reading, index) => {
    sums[index + 1] = sums[index]! + (reading ?? 0)
    counts[index + 1] = counts[index]! + (reading === undefined ? 0 : 1)
  })
  return {
    sumOf: (from: number, to: number) => sums[to]! - sums[from]!,
    countOf: (from: number, to: number) => counts[to]! - counts[from]!,
  }
}
