import { type ReactNode, useId } from 'react'
import { heartRateZones } from '#core/training/zones.ts'
import type { ReadingScale } from '#platform/ride/analysis/reading-scale.ts'
import { Lane } from './Lane.tsx'
import lines from './lines.module.css'

interface HeartRateLaneProps {
  readonly width: number
  readonly scale: ReadingScale
  readonly path: (yOf: (bpm: number) => number) => string
  /** Colours the line by heart-rate zone. */
  readonly maxHeartRateBpm?: number | undefined
  readonly over?: ReactNode
}

const height = 72

export function HeartRateLane({ width, scale, path, maxHeartRateBpm, over }: HeartRateLaneProps) {
  const id = useId()
  const zones = heartRateZones(maxHeartRateBpm ?? 0)
  return (
    <Lane width={width} height={height} scale={scale} unit="bpm" over={over}>
      {(yOf) => (
        <>
          {zones.length > 0 && (
            <linearGradient id={id} gradientUnits="userSpaceOnUse" x1="0" x2="0" y1={height} y2="0">
              {zones.flatMap(({ zone, fromBpm, toBpm }) =>
                [fromBpm, toBpm ?? scale.max].map((bpm) => (
                  <stop
                    key={`${zone} ${bpm}`}
                    offset={1 - yOf(bpm) / height}
                    stopColor={`var(--heart-zone-${zone})`}
                  />
                )),
              )}
            </linearGradient>
          )}
          <path
            d={path(yOf)}
            className={lines.heartRate}
            style={zones.length > 0 ? { stroke: `url(#${id})` } : undefined}
          />
        </>
      )}
    </Lane>
  )
}

/** The colours of the line, for a legend. */
export function heartRateColor(maxHeartRateBpm = 0): string {
  const zones = heartRateZones(maxHeartRateBpm)
  if (zones.length === 0) return 'var(--heart)'
  return `linear-gradient(90deg, ${zones.map(({ zone }) => `var(--heart-zone-${zone})`).join(', ')})`
}

/** From the readings alone, so that a calm ride still shows its shape. */
export function heartRateScale(bpm: readonly (number | undefined)[]): ReadingScale | undefined {
  const read = bpm.filter((value) => value !== undefined)
  if (read.length === 0) return undefined
  const [lowest, highest] = read.reduce(
    ([low, high], value) => [Math.min(low, value), Math.max(high, value)],
    [Number.POSITIVE_INFINITY, 0],
  )
  return { min: Math.floor((lowest - 3) / 10) * 10, max: Math.ceil((highest + 3) / 10) * 10 }
}
