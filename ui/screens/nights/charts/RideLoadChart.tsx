import { rideTitle } from '#core/training/rides/ridden-workout.ts'
import { powerZones } from '#core/training/zones.ts'
import { formatZoneLabel, rideStrainFacts } from '#core/words/night-formats.ts'
import { countNoun } from '#core/words/numbers.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import { barsPath } from './chart-paths.ts'
import { type NightChartProps, rangeOf } from './chart-props.ts'
import { loadTicks, mostWordedDays } from './chart-scale.ts'
import { NightsChart } from './NightsChart.tsx'
import styles from './RideLoadChart.module.css'

const leastTop = 130
const leastHeight = 0.5

/** How hard the rider rode on each day, beside how they slept. Nothing without a ride. */
export function RideLoadChart({ days, onOpenRide }: Pick<NightChartProps, 'days' | 'onOpenRide'>) {
  const loads = days.map(({ ride }) => ride?.ride.load)
  const range = rangeOf(loads)
  if (!range) return null
  const zones = [...powerZones.map(({ zone }) => zone), undefined].filter((zone) =>
    days.some(({ ride }) => ride && ride.zone === zone),
  )
  const top = Math.max(leastTop, 1.15 * range[1])
  return (
    <NightsChart
      title="Rides"
      subtitle="load of each ride, in the colour of the zone it was mostly in"
      days={days}
      rides="off"
      height="short"
      wide
      onOpenRide={onOpenRide}
      domain={[0, top]}
      ticks={loadTicks(top).map((value) => ({ value, label: String(value) }))}
      summary={`Ride load per day, ${countNoun(loads.filter((load) => load !== undefined).length, 'ride', 'rides')}`}
      draw={(scale) =>
        zones.map((zone) => (
          <path
            key={zone ?? 'none'}
            style={{ fill: zoneColorVar(zone) }}
            d={barsPath(
              scale,
              days.flatMap(({ ride }, index) =>
                ride && ride.zone === zone
                  ? [{ index, from: Math.min(scale.y(ride.ride.load), 100 - leastHeight), to: 100 }]
                  : [],
              ),
            )}
          />
        ))
      }
      overlay={(scale) =>
        days.length <= mostWordedDays &&
        days.map(
          ({ day, ride }, index) =>
            ride && (
              <span
                key={day}
                className={styles.label}
                style={{ left: `${scale.left(index)}%`, bottom: `${scale.bottom(ride.ride.load)}%` }}
              >
                <span>
                  {formatZoneLabel(ride.zone)}
                  {ride.ride.load > 0 && '\u00a0·\u00a0'}
                </span>
                {ride.ride.load > 0 && Math.round(ride.ride.load)}
              </span>
            ),
        )
      }
      readout={({ ride }) =>
        ride
          ? [rideTitle(ride.ride), joinFacts(...rideStrainFacts(ride.zone, ride.ride).slice(0, 2))]
          : ['No ride']
      }
      legend={zones.map((zone) => ({
        kind: 'swatch',
        color: zoneColorVar(zone),
        words: formatZoneLabel(zone),
      }))}
    />
  )
}
