import { Fragment, useId } from 'react'
import { groupBy } from '#core/base/group-by.ts'
import type { PowerZoneNumber } from '#core/training/zones.ts'
import { zoneColorVar } from '../marks/zone-color.ts'
import styles from './ProfilePlan.module.css'
import type { ProfileBlock, ProfileDrawing, ProfileLine } from './profile-drawing.ts'

interface ProfilePlanProps {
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
  const alike = [...groupBy(drawing.blocks, (block) => `${blockLook(block, hints)} ${block.zone}`)].map(
    ([key, blocks]) => ({ key, blocks, zone: blocks[0]!.zone, look: blockLook(blocks[0]!, hints) }),
  )
  const litGroups = alike.filter(({ blocks }) => isLit(blocks[0]!))
  const fadeId = (zone: PowerZoneNumber) => `${id}fade${zone}`
  const shapeId = (zone: PowerZoneNumber) => `${id}zone${zone}`
  return (
    <>
      {litGroups.length > 0 && (
        <defs>
          {litGroups.map(({ key, zone, blocks }) => (
            <Fragment key={key}>
              {/* written once and drawn several times: the paths of long workouts are long */}
              <path id={shapeId(zone)} d={joined(blocks)} />
              <linearGradient id={fadeId(zone)} x2="0" y2="1">
                <stop offset="0" stopColor={zoneColorVar(zone)} stopOpacity="0.94" />
                <stop offset="1" stopColor={zoneColorVar(zone)} stopOpacity="0.5" />
              </linearGradient>
            </Fragment>
          ))}
          {/* the top edges of round blocks are drawn within them; as one path, because others clip slowly */}
          <clipPath id={`${id}round`}>
            <path d={joined(litGroups.flatMap(({ blocks }) => blocks.filter(isRound)))} />
          </clipPath>
        </defs>
      )}
      {litGroups.length > 0 && glow && (
        <>
          <filter id={`${id}glow`} x="-10%" y="-50%" width="120%" height="200%">
            <feGaussianBlur stdDeviation={glow.blur} />
          </filter>
          <g filter={`url(#${id}glow)`} opacity={glow.opacity}>
            {litGroups.map(({ key, zone }) => (
              <use key={key} href={`#${shapeId(zone)}`} fill={zoneColorVar(zone)} />
            ))}
          </g>
        </>
      )}
      {alike.map(({ key, blocks, zone, look }) =>
        isLit(blocks[0]!) ? (
          <use key={key} href={`#${shapeId(zone)}`} fill={`url(#${fadeId(zone)})`} />
        ) : (
          <path key={key} d={joined(blocks)} className={look} style={{ color: zoneColorVar(zone) }} />
        ),
      )}
      {drawing.heldTargets.length > 0 && (
        <path d={joinedLines(drawing.heldTargets)} className={styles.heldTarget} />
      )}
      {drawing.seams.length > 0 && <path d={joinedLines(drawing.seams)} className={styles.seam} />}
      <g clipPath={`url(#${id}round)`}>
        {litGroups.map(({ key, zone, blocks }) => (
          <path
            key={key}
            d={topsOf(blocks.filter(isRound))}
            className={styles.top}
            style={{ color: zoneColorVar(zone) }}
          />
        ))}
      </g>
      {litGroups.map(({ key, zone, blocks }) => (
        <path
          key={key}
          d={topsOf(blocks.filter((block) => !isRound(block)))}
          className={styles.squareTop}
          style={{ color: zoneColorVar(zone) }}
        />
      ))}
    </>
  )
}

function joined(blocks: readonly ProfileBlock[]): string {
  return blocks.map((block) => block.path).join(' ')
}

function topsOf(blocks: readonly ProfileBlock[]): string {
  return blocks.map((block) => block.top ?? '').join(' ')
}

function isRound({ radii }: ProfileBlock): boolean {
  return radii.left > 0 || radii.right > 0
}

function joinedLines(lines: readonly ProfileLine[]): string {
  return lines.map(({ x1, y1, x2, y2 }) => `M ${x1} ${y1} L ${x2} ${y2}`).join(' ')
}

function blockLook(block: ProfileBlock, hints: ReadonlySet<number> | undefined): string | undefined {
  if (hints?.has(block.key)) return styles.hint
  if (block.kind === 'free') return styles.free
  return block.held ? styles.held : styles.block
}
