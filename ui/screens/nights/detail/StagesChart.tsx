import { instantOf } from '#core/base/days.ts'
import type { NightSeries, SleepStage } from '#core/contract/records/integration-records.ts'
import { formatClockTime } from '#core/words/measures.ts'
import { useUnits } from '../../../parts/services/use-units.ts'
import plot from '../charts/Plot.module.css'
import { chartWidth, NightChart } from './NightChart.tsx'
import { type NightSpan, shareOf } from './night-span.ts'
import styles from './StagesChart.module.css'

type ShownStage = Exclude<SleepStage, 'out'>

const stages: readonly { readonly stage: ShownStage; readonly name: string; readonly color: string }[] = [
  { stage: 'awake', name: 'Awake', color: 'var(--text-quiet)' },
  { stage: 'rem', name: 'REM', color: 'var(--sleep-rem)' },
  { stage: 'light', name: 'Light', color: 'var(--sleep-light)' },
  { stage: 'deep', name: 'Deep', color: 'var(--sleep-deep)' },
]
const rowsTop = 14
const rowHeight = 17.5
const rowInset = 1.5
const snoringTop = 88
const snoringBottom = 98

interface Piece<Kind> {
  readonly kind: Kind
  readonly start: number
  readonly end: number
}

/** How deep the rider slept through the night, with what disturbed it. */
export function StagesChart({ series, span }: { readonly series: NightSeries; readonly span: NightSpan }) {
  const { clock } = useUnits()
  const slept = piecesOf(
    span.stagesStart,
    (series.stages ?? []).map(({ stage, seconds }) => [stage, seconds]),
  )
  const snored = piecesOf(
    span.stagesStart,
    (series.snoring ?? []).map(({ level, seconds }) => [level, seconds]),
  )
  const x = (at: number) => shareOf(span, at) * chartWidth
  const minutesOf = (stage: ShownStage) =>
    Math.round(
      (series.stages ?? []).reduce((sum, piece) => sum + (piece.stage === stage ? piece.seconds : 0), 0) / 60,
    )
  const ticks = (marks: readonly string[] = [], top: number) =>
    marks
      .filter((at) => Date.parse(at) >= span.start)
      .map((at) => `M${x(Date.parse(at))} ${top}V10`)
      .join('')
  const times = [span.start, span.end].map((at) => formatClockTime(instantOf(at), clock))
  return (
    <NightChart
      title="Stages"
      subtitle={times.join(' to ')}
      height="tall"
      span={span}
      gutter={[
        ...stages.map(({ name }, row) => ({ at: 100 - (rowsTop + (row + 0.5) * rowHeight), label: name })),
        { at: 100 - (snoringTop + snoringBottom) / 2, label: 'Snoring' },
      ]}
      summary={`Sleep stages through the night: deep ${minutesOf('deep')} min, REM ${minutesOf('rem')} min, light ${minutesOf('light')} min, awake ${minutesOf('awake')} min`}
      readout={(at) => {
        const piece = slept.find(({ end }) => end > at)
        if (!piece) return 'In bed'
        return stages.find(({ stage }) => stage === piece.kind)?.name ?? 'Out of bed'
      }}
      legend={[
        ...stages.toReversed().map(({ name, color }) => ({ kind: 'swatch', color, words: name }) as const),
        { kind: 'swatch', color: 'var(--sleep-awake)', words: 'Snoring' },
        { kind: 'swatch', color: 'var(--warmth)', words: 'Heavy snoring' },
        { kind: 'tallTick', color: 'var(--text-soft)', words: 'Short awakening (tall tick)' },
        { kind: 'shortTick', color: 'var(--text-soft)', words: 'Toss and turn (short tick)' },
      ]}
    >
      {stages.map(({ stage }, row) => {
        const y = rowsTop + (row + 1) * rowHeight
        return <line key={stage} className={plot.grid} x1={0} x2={chartWidth} y1={y} y2={y} />
      })}
      <path className={styles.joins} d={joinsPath(slept, x)} />
      {stages.map(({ stage, color }) => (
        <path
          key={stage}
          style={{ fill: color }}
          d={slept
            .filter(({ kind }) => kind === stage)
            .map(({ start, end }) => {
              const [top, bottom] = rowOf(stage)!
              return block(x(start), Math.max(0.5, x(end) - x(start)), top + rowInset, bottom - rowInset)
            })
            .join('')}
        />
      ))}
      {(['medium', 'heavy'] as const).map((level) => (
        <path
          key={level}
          className={styles[level]}
          d={snored
            .filter(({ kind }) => kind === level)
            .map(({ start, end }) =>
              block(x(start), Math.max(1, x(end) - x(start)), snoringTop, snoringBottom),
            )
            .join('')}
        />
      ))}
      <path className={styles.ticks} d={ticks(series.shortAwakenings, 0) + ticks(series.tossAndTurns, 5)} />
    </NightChart>
  )
}

/** One after the other from the start. */
function piecesOf<Kind>(start: number, parts: readonly (readonly [Kind, number])[]): readonly Piece<Kind>[] {
  let end = start
  return parts.map(([kind, seconds]) => {
    const from = end
    end += seconds * 1000
    return { kind, start: from, end }
  })
}

function rowOf(stage: SleepStage): readonly [top: number, bottom: number] | undefined {
  const row = stages.findIndex((each) => each.stage === stage)
  return row < 0 ? undefined : [rowsTop + row * rowHeight, rowsTop + (row + 1) * rowHeight]
}

/** From each stage to the next; nothing joins them where the rider was out of bed. */
function joinsPath(slept: readonly Piece<SleepStage>[], x: (at: number) => number): string {
  return slept
    .map((piece, index) => {
      const before = slept[index - 1]
      const rows = [before && rowOf(before.kind), rowOf(piece.kind)]
      if (!rows[0] || !rows[1]) return ''
      const top = Math.min(rows[0][0], rows[1][0]) + rowInset
      const bottom = Math.max(rows[0][1], rows[1][1]) - rowInset
      return `M${x(piece.start)} ${top}V${bottom}`
    })
    .join('')
}

function block(x: number, width: number, top: number, bottom: number): string {
  return `M${x} ${top}h${width}V${bottom}h${-width}Z`
}
