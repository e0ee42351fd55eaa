import { useId } from 'react'
import { groupBy } from '#core/base/group-by.ts'
import type { PowerZoneNumber } from '#core/training/zones.ts'
import { zoneColorVar } from '../marks/zone-color.ts'
import styles from './ProfilePlan.module.css'
import type { ProfileBlock, ProfileDrawing, ProfileLine } from './profile-drawing.ts'

export interface ProfilePlanProps {
  readonly drawing: Pick<ProfileDrawing, 'blocks' | 'heldTargets' | 'seams'>
  readonly hints?: ReadonlySet<number> | undefined
  /** Fades the blocks towards their foot, under a bright top edge. */
  readonly lit: boolean
  /** The light around lit blocks. */
  readonly glow?: { readonly blur: number; readonly opacity: number }
}

/** The steps of a workout in their zones' colours. Blocks that look alike are one shape: lists draw many workouts at once. */
export function ProfilePlan({ drawing, hints, lit, glow }: ProfilePlanProps) {
  const id = useId()
  const isLit = (block: ProfileBlock) => lit && block.kind !== 'free' && !block.held && !hints?.has(block.key)
  const litBlocks = drawing.blocks.filter(isLit)
  const litZones = [...groupBy(litBlocks, (block) => block.zone)]
  const alike = groupBy(drawing.blocks, (block) => `${blockLook(block, hints)} ${block.zone}`)
  const fadeId = (zone: PowerZoneNumber) => `${id}fade${zone}`
  return (
    <>
      {lit && (
        <defs>
          {/* the top edges are drawn within their blocks */}
          <clipPath id={`${id}blocks`}>
            <path d={joined(litBlocks)} />
          </clipPath>
          {litZones.map(([zone]) => (
            <linearGradient key={zone} id={fadeId(zone)} x2="0" y2="1">
              <stop offset="0" stopColor={zoneColorVar(zone)} stopOpacity="0.94" />
              <stop offset="1" stopColor={zoneColorVar(zone)} stopOpacity="0.5" />
            </linearGradient>
          ))}
        </defs>
      )}
      {lit && glow && (
        <>
          <filter id={`${id}glow`} x="-10%" y="-50%" width="120%" height="200%">
            <feGaussianBlur stdDeviation={glow.blur} />
          </filter>
          <g filter={`url(#${id}glow)`} opacity={glow.opacity}>
            {litZones.map(([zone, blocks]) => (
              <path key={zone} d={joined(blocks)} fill={zoneColorVar(zone)} />
            ))}
          </g>
        </>
      )}
      {[...alike].map(([key, blocks]) => {
        const block = blocks[0]!
        return (
          <path
            key={key}
            d={joined(blocks)}
            className={blockLook(block, hints)}
            style={{
              color: zoneColorVar(block.zone),
              fill: isLit(block) ? `url(#${fadeId(block.zone)})` : undefined,
            }}
          />
        )
      })}
      {drawing.heldTargets.length > 0 && (
        <path d={joinedLines(drawing.heldTargets)} className={styles.heldTarget} />
      )}
      {drawing.seams.length > 0 && <path d={joinedLines(drawing.seams)} className={styles.seam} />}
      <g clipPath={`url(#${id}blocks)`}>
        {litZones.map(([zone, blocks]) => (
          <path
            key={zone}
            d={blocks.map((block) => block.top ?? '').join(' ')}
            className={styles.top}
            style={{ color: zoneColorVar(zone) }}
          />
        ))}
      </g>
    </>
  )
}

export function joined(blocks: readonly ProfileBlock[]): string {
  return blocks.map((block) => block.path).join(' ')
}

function joinedLines(lines: readonly ProfileLine[]): string {
  return lines.map(({ x1, y1, x2, y2 }) => `M ${x1} ${y1} L ${x2} ${y2}`).join(' ')
}

function blockLook(block: ProfileBlock, hints: ReadonlySet<number> | undefined): string | undefined {
  if (hints?.has(block.key)) return styles.hint
  if (block.kind === 'free') return styles.free
  return block.held ? styles.held : styles.block
}
