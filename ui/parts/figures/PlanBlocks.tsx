import { useId } from 'react'
import { zoneColorVar } from '../marks/zone-color.ts'
import type { ProfileBlock, ProfileDrawing } from '../profile/profile-drawing.ts'
import styles from './PlanBlocks.module.css'

/** The steps of a workout as lit blocks in their zones' colours. */
export function PlanBlocks({ drawing }: { readonly drawing: ProfileDrawing }) {
  const id = useId()
  const zones = [...new Set(drawing.blocks.map((block) => block.zone))]
  return (
    <>
      <defs>
        {zones.map((zone) => (
          <linearGradient key={zone} id={`${id}${zone}`} x2="0" y2="1" className={styles.fade}>
            <stop offset="0" stopColor={zoneColorVar(zone)} />
            <stop offset="1" stopColor={zoneColorVar(zone)} />
          </linearGradient>
        ))}
      </defs>
      {drawing.blocks.map((block) => (
        <path
          key={block.key}
          d={block.path}
          className={lookOf(block)}
          fill={block.kind === 'free' || block.held ? undefined : `url(#${id}${block.zone})`}
        />
      ))}
      {drawing.blocks.map(({ key, top, zone, held }) => (
        <path
          key={key}
          d={top}
          className={styles.top}
          style={{ color: held ? 'var(--heart)' : zoneColorVar(zone) }}
        />
      ))}
    </>
  )
}

function lookOf({ kind, held }: ProfileBlock): string | undefined {
  if (kind === 'free') return styles.free
  return held ? styles.held : undefined
}
