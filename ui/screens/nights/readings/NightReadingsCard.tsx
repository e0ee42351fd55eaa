import type { Day } from '#core/base/days.ts'
import { isRecorded, type NightDay, type NightReading } from '#core/nights/night-readings.ts'
import { type NightMeasure, nightMeasures } from '#core/nights/tracker-readings.ts'
import { formatNightOf } from '#core/words/night-formats.ts'
import {
  countedTrackersLine,
  measureWords,
  readingSpreadLine,
  readingValueText,
  unreadReason,
  unreadWords,
} from '#core/words/night-readings.ts'
import { Facts } from '../../../kit/Facts.tsx'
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
  // what none of the rider's trackers measures has no place
  const readings = nightMeasures
    .map((measure) => night.measures[measure])
    .filter(({ trackers }) => trackers.length > 0)
  const sources = showSources && countedTrackersLine(readings)
  const reason = sharedReason(readings, night.day, today)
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
      {isRecorded(night) ? (
        <>
          {reason && <Text className={styles.reason}>{reason}.</Text>}
          <ul className={styles.rows}>
            {readings.map(({ measure }) => (
              <NightReadingRow key={measure} {...props} measure={measure} withBar={!reason} />
            ))}
          </ul>
        </>
      ) : (
        <Text tone="soft">No night recorded.</Text>
      )}
      {sources && readings[0] && (
        <Text size="small" tone="quiet" className={styles.sources}>
          {sources} ·{' '}
          <WhyButton
            inText
            withWord
            label="Why? Where these readings come from"
            onClick={() => onWhy(readings[0]!.measure)}
          />
        </Text>
      )}
    </Surface>
  )
}

/** Why the night has no reading, where that is the same for all measures: it is then said once. */
function sharedReason(readings: readonly NightReading[], day: Day, today: Day): string | undefined {
  if (readings.some(({ read }) => read)) return undefined
  const [reason, ...others] = new Set(readings.map((reading) => unreadReason(reading, day, today)))
  return others.length === 0 ? reason : undefined
}

function NightReadingRow(
  props: Pick<NightReadingsCardProps, 'night' | 'today' | 'onWhy'> & {
    readonly measure: NightMeasure
    readonly withBar: boolean
  },
) {
  const { night, today, measure, withBar, onWhy } = props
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
        {spread && (
          <p className={styles.spread}>
            <Facts>{spread}</Facts>
          </p>
        )}
      </div>
      {withBar && <ReadingBar {...readingBarProps(reading, 'glance', night.day, today)} />}
    </li>
  )
}
