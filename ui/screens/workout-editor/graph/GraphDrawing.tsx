import { memo, useMemo } from 'react'
import { ProfilePlan } from '../../../parts/profile/ProfilePlan.tsx'
import type { ProfileDrawing } from '../../../parts/profile/profile-drawing.ts'
import { useTheme } from '../../../parts/theme/theme.tsx'
import styles from './GraphDrawing.module.css'
import type { GestureView, Rect } from './step-gestures.ts'
import { alignmentGuides, boundaryX, middleTopOf, type StepBox, type StepLayout } from './step-layout.ts'

interface GraphDrawingProps {
  readonly label: string
  readonly drawing: ProfileDrawing
  readonly layout: StepLayout
  readonly selection: readonly number[]
  readonly view: GestureView | undefined
  readonly ftpWatts: number
  readonly isNarrow: boolean
  /** The step that the scissors stand on. */
  readonly cutAt: number | undefined
}

const gripSize = 7
/** Among narrower steps, grips and outlines of their own would cover what they belong to. */
const narrowestWithGrips = 3 * gripSize
/** More lines than these lead the eye nowhere. */
const mostGuides = 8

export function GraphDrawing(props: GraphDrawingProps) {
  const { label, drawing, layout, selection, view, ftpWatts, isNarrow, cutAt } = props
  const { width, height } = layout
  const { rect, lifted, boundary, settled, offsetX = 0 } = view ?? {}
  const cut = cutAt === undefined ? undefined : layout.boxes[cutAt]
  const endX = (layout.boxes.at(-1)?.x ?? 0) + (layout.boxes.at(-1)?.width ?? 0)
  const aligned = view?.kind === 'target' || view?.kind === 'end' ? alignmentGuides(layout, selection) : []
  const guides = aligned.length > mostGuides ? [] : aligned
  const dropX = boundary === undefined || settled ? undefined : boundaryX(view!.frozen, boundary)
  return (
    <svg
      role="img"
      aria-label={label}
      className={styles.drawing}
      width={width}
      height={height}
      viewBox={`0 0 ${width} ${height}`}
    >
      <line x2={width} y1={drawing.ftpY} y2={drawing.ftpY} className={styles.ftp} />
      <g transform={offsetX ? `translate(${offsetX})` : undefined}>
        <line x1={endX} x2={endX} y2={height} className={styles.end} />
        <Blocks drawing={drawing} lifted={lifted} />
        <Selected
          drawing={drawing}
          layout={layout}
          selection={selection}
          lifted={lifted}
          isNarrow={isNarrow}
        />
        {guides.map(({ y, x1, x2 }) => (
          <line key={y} x1={x1} x2={x2} y1={y} y2={y} className={styles.guide} />
        ))}
      </g>
      <text x={8} y={drawing.ftpY - 7} className={styles.ftpLabel}>
        {ftpWatts > 0 ? `FTP · ${ftpWatts} W` : 'FTP'}
      </text>
      {view?.ghosts && (
        <g transform={`translate(${view.carriedX})`}>
          <Ghosts ghosts={view.ghosts} />
        </g>
      )}
      {dropX !== undefined && <line x1={dropX} x2={dropX} y2={height} className={styles.drop} />}
      {cut && (
        <line
          x1={cut.x + cut.width / 2}
          x2={cut.x + cut.width / 2}
          y1={middleTopOf(cut)}
          y2={height}
          className={styles.cut}
        />
      )}
      {rect && <rect {...rect} className={styles.marquee} />}
    </svg>
  )
}

/** Drawn anew only when the steps are: moving the pointer alone leaves them. */
const Blocks = memo(function Blocks(props: {
  readonly drawing: ProfileDrawing
  readonly lifted: readonly number[] | undefined
}) {
  const { drawing, lifted } = props
  const lit = useTheme() === 'dark'
  if (!lifted) return <ProfilePlan drawing={drawing} lit={lit} />
  const up = new Set(lifted)
  const partOf = (isUp: boolean) => ({
    blocks: drawing.blocks.filter(({ key }) => up.has(key) === isUp),
    seams: drawing.seams.filter(({ key }) => up.has(key) === isUp),
    heldTargets: drawing.heldTargets.filter(({ key }) => up.has(key) === isUp),
  })
  return (
    <>
      <ProfilePlan drawing={partOf(false)} lit={lit} />
      <g className={styles.lifted}>
        <ProfilePlan drawing={partOf(true)} lit={lit} />
      </g>
    </>
  )
})

const Ghosts = memo(function Ghosts({ ghosts }: { readonly ghosts: readonly Rect[] }) {
  return ghosts.map((ghost) => <rect key={ghost.x} {...ghost} rx={6} className={styles.ghost} />)
})

/** Outlines around the selected steps, with grips where they can be taken hold of; a band for runs of narrow ones. */
const Selected = memo(function Selected(
  props: Pick<GraphDrawingProps, 'drawing' | 'layout' | 'selection' | 'isNarrow'> & {
    readonly lifted: readonly number[] | undefined
  },
) {
  const { drawing, layout, selection, lifted, isNarrow } = props
  const paths = useMemo(() => {
    const up = new Set(lifted)
    const selected = new Set(selection.filter((index) => !up.has(index)))
    const boxes = layout.boxes.filter(({ index }) => selected.has(index))
    const isRoomy = ({ width }: StepBox) => selected.size === 1 || width >= narrowestWithGrips
    return {
      bands: bandsOf(boxes.filter((box) => !isRoomy(box))),
      outline: drawing.blocks
        .filter(({ key }) => selected.has(key))
        .map((block) => (isRoomy(layout.boxes[block.key]!) ? block.path : (block.top ?? block.path)))
        .join(' '),
      grips: boxes
        .filter(isRoomy)
        .flatMap((box) => gripsOf(box, isNarrow))
        .map(({ x, y, width, height }) => `M ${x} ${y} h ${width} v ${height} h ${-width} Z`)
        .join(' '),
    }
  }, [drawing, layout, selection, lifted, isNarrow])
  return (
    <>
      <path d={paths.bands} className={styles.band} />
      <path d={paths.outline} className={styles.outline} />
      <path d={paths.grips} className={styles.grips} />
    </>
  )
})

/** One band behind each run of steps. */
function bandsOf(boxes: readonly StepBox[]): string {
  return boxes
    .map(({ index, x, width, bottom }, place) => {
      const isFirst = boxes[place - 1]?.index !== index - 1
      const isLast = boxes[place + 1]?.index !== index + 1
      return `${isFirst ? `M ${x} ${bottom} V 0` : ''} ${isLast ? `H ${x + width} V ${bottom} Z` : ''}`
    })
    .join('')
}

function gripsOf(box: StepBox, isNarrow: boolean): readonly Rect[] {
  const { x, width, top, bottom, ends, hasTarget } = box
  const right = x + width
  const middleY = (Math.min(top, bottom) + bottom) / 2
  const corners = ends && !isNarrow ? [[x, ends.left] as const, [right, ends.right] as const] : []
  const places = [
    ...(hasTarget ? [[x + width / 2, middleTopOf(box)] as const] : []),
    ...corners,
    [x, middleY] as const,
    [right, middleY] as const,
  ]
  return places.map(([gripX, gripY]) => ({
    x: gripX - gripSize / 2,
    y: gripY - gripSize / 2,
    width: gripSize,
    height: gripSize,
  }))
}
