import { useId } from 'react'
import type { ChangeWords } from '#core/words/night-formats.ts'
import { FigureText } from '../../../kit/FigureText.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { ReadingBar } from '../../../parts/figures/index.ts'
import styles from './ReadingsCard.module.css'
import type { TileReading } from './tracker-tiles.ts'
import { usualBarProps } from './usual-bar.ts'

/** A card of numbers, each against what is usual for the rider. */
export function ReadingsCard(props: { readonly label: string; readonly readings: readonly TileReading[] }) {
  const id = useId()
  return (
    <Surface as="section" title={props.label} titleId={id}>
      <ul className={styles.readings} aria-labelledby={id}>
        {props.readings.map(({ label, value, delta, note, usual }) => (
          <li key={label} className={styles.reading}>
            <span className={styles.label}>{label}</span>
            <span className={styles.value}>
              <FigureText value={value} />
            </span>
            <span className={styles.note} data-judgement={delta?.judgement}>
              {delta ? <Change {...delta} /> : note}
            </span>
            {usual && (
              <div className={styles.bar}>
                <ReadingBar {...usualBarProps(label, usual)} />
              </div>
            )}
          </li>
        ))}
      </ul>
    </Surface>
  )
}

function Change({ direction, words }: ChangeWords) {
  return (
    <>
      {direction !== 'level' && <span aria-hidden="true">{direction === 'up' ? '▲ ' : '▼ '}</span>}
      {/* no line begins or ends with the dot */}
      {words.replaceAll(' · ', '\u00a0·\u00a0')}
    </>
  )
}
