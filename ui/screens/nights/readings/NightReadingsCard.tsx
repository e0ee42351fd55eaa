import type { Day } from '#core/base/days.ts'
import type { NightDay } from '#core/nights/night-readings.ts'
import { type NightMeasure, nightMeasures } from '#core/nights/tracker-readings.ts'
import { formatNightOf } from '#core/words/night-formats.ts'
import {
  countedTrackersLine,
  measureWords,
  readingSpreadLine,
  readingValueText,
  unreadWords,
} from '#core/words/night-readings.ts'
import { FigureText } from '../../../kit/FigureText.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { ReadingBar } from '../../../parts/figures/index.ts'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import styles from './NightReadingsCard.module.css'
import { readingBarProps } from './reading-bar.ts'

interface NightReadingsCardProps {
  readonly night: NightDay
  readonly title: string
  readonly today: Day
  readonly showSources?: boolean
  readonly onWhy: (measure: NightMeasure) => void
}

/** One night against the rider's usual, from all trackers together. */
export function NightReadingsCard(props: NightReadingsCardProps) {
  const { night, title, today, showSources = true, onWhy } = props
  const readings = nightMeasures.map((measure) => night.measures[measure])
  const sources = showSources && countedTrackersLine(readings)
  const isRecorded = readings.some(({ trackers }) => trackers.some(({ lacks }) => lacks !== 'night'))
  return (
    <Surface
      as="section"
      title={title}
      titleAside={
        <Text as="span" size="small" tone="quiet">
          {formatNightOf(night.day, today)}
        </Text>
      }
    >
      {isRecorded ? (
        <ul className={styles.rows}>
          {readings
            // what none of the rider's trackers measures has no place
            .filter(({ trackers }) => trackers.length > 0)
            .map(({ measure }) => (
              <NightReadingRow key={measure} {...props} measure={measure} />
            ))}
        </ul>
      ) : (
        <Text tone="soft">No night recorded.</Text>
      )}
      {sources && (
        <Text size="small" tone="quiet" className={styles.sources}>
          {sources} ·{' '}
          <WhyButton
            inText
            withWord
            label="Why? Where these readings come from"
            onClick={() => onWhy('hrv')}
          />
        </Text>
      )}
    </Surface>
  )
}

function NightReadingRow(
  props: Pick<NightReadingsCardProps, 'night' | 'today' | 'onWhy'> & { readonly measure: NightMeasure },
) {
  const { night, today, measure, onWhy } = props
  const reading = night.measures[measure]
  const { title } = measureWords[measure]
  const value = readingValueText(reading)
  const spread = readingSpreadLine(reading, night.day, today)
  return (
    <li className={styles.row} data-track-id={measure}>
      <div className={styles.words}>
        <h3 className={styles.name}>
          {title}{' '}
          <WhyButton inText label={`Why? ${title}`} track="why-measure" onClick={() => onWhy(measure)} />
        </h3>
        <p className={styles.value} data-read={reading.read}>
          {value ? <FigureText value={value} /> : unreadWords(reading)}
        </p>
        {spread && <p className={styles.spread}>{spread}</p>}
      </div>
      <ReadingBar {...readingBarProps(reading, 'glance', night.day, today)} />
    </li>
  )
}
