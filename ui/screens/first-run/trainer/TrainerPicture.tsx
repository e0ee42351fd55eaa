import { Check } from 'lucide-react'
import { classes } from '../../../kit/classes.ts'
import styles from './TrainerPicture.module.css'

interface TrainerPictureProps {
  readonly state: 'looking' | 'found' | 'asleep'
  readonly name?: string | undefined
}

const tags = { looking: 'Looking', found: 'Found', asleep: 'Asleep' }

export function TrainerPicture({ state, name }: TrainerPictureProps) {
  return (
    <figure className={classes(styles.picture, styles[state])}>
      <svg viewBox="0 0 320 280" aria-hidden="true">
        <defs>
          <linearGradient id="trainer-body" x1="0" y1="0" x2="0.6" y2="1">
            <stop offset="0" stopColor="#ffffff" stopOpacity="0.95" />
            <stop offset="1" stopColor="#b9c8e6" stopOpacity="0.75" />
          </linearGradient>
        </defs>
        {state !== 'asleep' && (
          <g className={styles.signal}>
            {[26, 46, 66].map((radius) => (
              <path key={radius} d={arc(206, 74, radius)} />
            ))}
          </g>
        )}
        <g className={styles.trainer}>
          <path className={styles.leg} d="M150 168 74 252h-30M166 168l80 84h30" />
          <path
            fill="url(#trainer-body)"
            d="M128 74c4-18 56-18 62 0l28 96c5 20-6 34-26 34h-72c-20 0-31-14-25-34Z"
          />
          <circle className={styles.wheel} cx="157" cy="146" r="43" />
          <circle className={styles.rim} cx="157" cy="146" r="32" />
          <circle className={styles.cogs} cx="157" cy="146" r="20" />
          <circle className={styles.axle} cx="157" cy="146" r="6" />
          <circle className={styles.lamp} cx="159" cy="84" r="5" />
        </g>
      </svg>
      <figcaption>
        {state === 'found' && <Check aria-hidden="true" />}
        {name ?? tags[state]}
      </figcaption>
    </figure>
  )
}

/** A quarter of a circle, open to the upper right. */
function arc(x: number, y: number, radius: number): string {
  return `M${x} ${y - radius}a${radius} ${radius} 0 0 1 ${radius} ${radius}`
}
