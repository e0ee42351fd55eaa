import { clamp } from '#core/base/statistics.ts'
import type { SpeedRange } from '#core/devices/records.ts'
import { classes } from '../../../kit/classes.ts'
import styles from './SpeedGauge.module.css'
import { type SpeedZone, speedZone } from './speed-zone.ts'

const zoneWords: Readonly<Record<SpeedZone, { readonly spoken: string; readonly advice: string }>> = {
  unknown: { spoken: 'no reading', advice: 'Waiting for a speed reading…' },
  tooSlow: { spoken: 'below the target', advice: 'Keep pedalling harder to reach the target speed.' },
  inRange: { spoken: 'in the target', advice: 'In the target band. Hold this speed steady.' },
  tooFast: { spoken: 'above the target', advice: 'A little too fast. Ease off to settle in the band.' },
}
const topWithoutTargetKph = 40

/** How fast the trainer spins, against the speeds that it asks for. */
export function SpeedGauge({
  speedKph,
  target,
}: {
  readonly speedKph?: number | undefined
  readonly target?: SpeedRange | undefined
}) {
  const zone = speedZone(speedKph, target)
  const { spoken, advice } = zoneWords[zone]
  const top = Math.max((target?.max ?? topWithoutTargetKph) * 1.25, (speedKph ?? 0) * 1.05)
  const position = (speed: number) => clamp((speed / top) * 100, 0, 100)
  const range = target && `${target.min.toFixed(1)} to ${target.max.toFixed(1)} km/h`
  const meter =
    speedKph === undefined
      ? {}
      : {
          role: 'meter',
          'aria-label': 'Current speed',
          'aria-valuemin': 0,
          'aria-valuemax': Math.round(top),
          'aria-valuenow': Number(speedKph.toFixed(1)),
          'aria-valuetext': `${speedKph.toFixed(1)} km/h, ${spoken}${range ? ` ${range}` : ''}`,
        }
  return (
    <div className={classes(styles.gauge, styles[zone])}>
      <div className={styles.readout}>
        <p className={styles.speed}>
          {speedKph?.toFixed(1) ?? '—'}
          <span className={styles.unit}> km/h</span>
        </p>
        {range && <p className={styles.target}>Target {range}</p>}
      </div>
      <div {...meter} className={styles.track}>
        {target && (
          <span
            className={styles.band}
            style={{ left: `${position(target.min)}%`, right: `${100 - position(target.max)}%` }}
          />
        )}
        {speedKph !== undefined && (
          <span className={styles.marker} style={{ left: `${position(speedKph)}%` }} />
        )}
      </div>
      <p className={styles.advice}>{advice}</p>
    </div>
  )
}
