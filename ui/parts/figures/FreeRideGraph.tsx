import { useMemo } from 'react'
import type { RideSample } from '#core/contract/records/ride-records.ts'
import { cleanHeartRate } from '#core/training/heart/heart-rate-cleaning.ts'
import { zoneColorVar } from '../marks/zone-color.ts'
import { profileScale } from '../profile/profile-scale.ts'
import { powerColumns, type RiddenPower, riddenAreas } from '../profile/ridden-power.ts'
import { GraphFrame } from './GraphFrame.tsx'
import { HeartRateLane, heartRateScale } from './HeartRateLane.tsx'
import { Lane } from './Lane.tsx'
import lines from './lines.module.css'
import { readingWords } from './reading-words.ts'
import { createRideTraces } from './ride-traces.ts'

interface FreeRideGraphProps {
  readonly samples: readonly RideSample[]
  readonly ftpWatts: number
  /** On the road the power never rests, so it is smoothed more. */
  readonly outdoor: boolean
}

const powerHeight = 180
const cadenceHeight = 56
const cadenceScale = { min: 40, max: 120 }
const smoothSeconds = { indoor: 15, outdoor: 30 }

/** A ride that followed no workout, each reading in a lane of its own. */
export function FreeRideGraph({ samples, ftpWatts, outdoor }: FreeRideGraphProps) {
  const ride = useMemo(
    () => ({
      power: powerOf(samples, ftpWatts, outdoor),
      isEstimated: samples.every(({ powerWatts }) => powerWatts === undefined),
      heartRate: heartRateScale(cleanHeartRate(samples)),
      hasCadence: samples.some(({ cadenceRpm = 0 }) => cadenceRpm > 0),
    }),
    [samples, ftpWatts, outdoor],
  )
  const { power, heartRate, hasCadence } = ride
  return (
    <GraphFrame
      duration={samples.length}
      legend={[
        ...(power
          ? [{ label: ride.isEstimated ? 'Estimated power' : 'Power', color: 'var(--zone-2)', isArea: true }]
          : []),
        ...(heartRate ? [{ label: 'Heart rate', color: 'var(--heart)' }] : []),
        ...(hasCadence ? [{ label: 'Cadence', color: 'var(--text-quiet)' }] : []),
      ]}
      readAt={(second) => readingWords(samples[second])}
    >
      {(width) => (
        <>
          {power && <PowerLane ridden={power} width={width} />}
          {(heartRate || hasCadence) && (
            <BodyLanes samples={samples} width={width} heartRate={heartRate} hasCadence={hasCadence} />
          )}
        </>
      )}
    </GraphFrame>
  )
}

function powerOf(samples: readonly RideSample[], ftp: number, outdoor: boolean): RiddenPower | undefined {
  const watts = samples.map(({ powerWatts, estimatedWatts }) => powerWatts ?? estimatedWatts)
  if (ftp <= 0 || watts.every((value) => value === undefined)) return undefined
  return { watts, ftp, smoothSeconds: outdoor ? smoothSeconds.outdoor : smoothSeconds.indoor }
}

function PowerLane({ ridden, width }: { readonly ridden: RiddenPower; readonly width: number }) {
  const { scalePct, areas } = useMemo(() => {
    const duration = ridden.watts.length
    // as high as what is drawn: a sprint of a second flattens nothing
    const drawn = powerColumns(ridden, duration, width).map(
      (column) => column && (column.pct / 100) * ridden.ftp,
    )
    const scale = profileScale([], { watts: drawn, ftp: ridden.ftp })
    const frame = { duration, width, height: powerHeight, scalePct: scale }
    return { scalePct: scale, areas: riddenAreas(ridden, frame) }
  }, [ridden, width])
  return (
    <Lane
      width={width}
      height={powerHeight}
      scale={{ min: 0, max: Math.round((scalePct / 100) * ridden.ftp) }}
      unit="W"
    >
      {(yOf) => (
        <>
          {areas.map(({ zone, path }) => (
            <path key={path} d={path} fill={zoneColorVar(zone)} />
          ))}
          <line x2={width} y1={yOf(ridden.ftp)} y2={yOf(ridden.ftp)} className={lines.ftp} />
        </>
      )}
    </Lane>
  )
}

function BodyLanes(props: {
  readonly samples: readonly RideSample[]
  readonly width: number
  readonly heartRate: ReturnType<typeof heartRateScale>
  readonly hasCadence: boolean
}) {
  const { samples, width, heartRate, hasCadence } = props
  const traces = useMemo(() => {
    const all = createRideTraces(samples, [], { from: 0, to: samples.length }, width)
    all.follow(samples.length)
    return all
  }, [samples, width])
  return (
    <>
      {heartRate && <HeartRateLane width={width} scale={heartRate} path={traces.heartRate.path} />}
      {hasCadence && (
        <Lane width={width} height={cadenceHeight} scale={cadenceScale} unit="rpm">
          {(yOf) => <path d={traces.cadence.path(yOf)} className={lines.cadence} />}
        </Lane>
      )}
    </>
  )
}
