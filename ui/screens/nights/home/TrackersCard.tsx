import { formatRelativeDay } from '#core/base/day-words.ts'
import { addDays, type Day } from '#core/base/days.ts'
import type { NightDay } from '#core/nights/night-readings.ts'
import {
  type NightsData,
  type TrackerTrouble,
  trackersInUse,
  trackerTrouble,
} from '#core/nights/nights-data.ts'
import { sleepTrackers } from '#core/nights/sleep-trackers.ts'
import type { NightTracker } from '#core/nights/tracker-readings.ts'
import { trackerStart, trackerStatus } from '#core/words/night-trackers.ts'
import { countNoun } from '#core/words/numbers.ts'
import { capitalize } from '#core/words/phrases.ts'
import { Button } from '../../../kit/Button.tsx'
import { Chip } from '../../../kit/Chip.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import styles from './TrackersCard.module.css'

interface TrackersCardProps {
  readonly data: NightsData
  /** The last night that the screen shows. */
  readonly night: NightDay | undefined
  readonly today: Day
  readonly onOpenTracker: (tracker: NightTracker) => void
  readonly onOpenConnections: (() => void) | undefined
}

/** The rider's trackers, how much each counts, and what is wrong with them. */
export function TrackersCard(props: TrackersCardProps) {
  const { data, today, onOpenConnections } = props
  const rows = trackersInUse(data).map((tracker) => ({
    tracker,
    trouble: trackerTrouble(data, tracker, today),
  }))
  return (
    <Surface as="section" title="Your trackers">
      <ul className={styles.trackers}>
        {rows.map((row) => (
          <TrackerRow key={row.tracker} {...props} {...row} />
        ))}
      </ul>
      <ReconnectHint rows={rows} today={today} />
      {onOpenConnections && (
        <p className={styles.add}>
          <LinkButton onClick={onOpenConnections}>Add a tracker</LinkButton>
        </p>
      )}
    </Surface>
  )
}

interface Row {
  readonly tracker: NightTracker
  readonly trouble: TrackerTrouble | undefined
}

function TrackerRow(props: TrackersCardProps & Row) {
  const { data, night, today, tracker, trouble, onOpenTracker, onOpenConnections } = props
  const { name, possessive } = sleepTrackers[tracker]
  const yours = capitalize(sleepTrackers[tracker].yours)
  const { daysToUsual } = trackerStart(data, tracker, today)
  const status = trackerStatus(tracker, night, daysToUsual, today)
  const tag = trouble ? 'Not used' : status.tag
  const since = trouble && formatRelativeDay(trouble.since, today)
  return (
    <li className={styles.tracker}>
      <div className={styles.head}>
        <h3 className={styles.name}>{name}</h3>
        <Chip tone={tag === 'Counts most' ? 'solid' : tag === 'Too new' ? 'dashed' : 'neutral'}>{tag}</Chip>
      </div>
      {trouble?.kind === 'reconnect' ? (
        <Text size="small" tone="soft">
          Reconnect needed since {since}
        </Text>
      ) : trouble ? (
        <Text size="small" tone="soft">
          {yours} · No nights since {since}
        </Text>
      ) : (
        <Text size="small" tone="soft">
          {yours} · <strong>{trackerNightsWords(data, tracker, today)}</strong>
          <br />
          {status.line}
        </Text>
      )}
      {trouble?.kind === 'reconnect' && onOpenConnections ? (
        <p>
          <Button onClick={onOpenConnections}>Reconnect</Button>
        </p>
      ) : (
        <p>
          <LinkButton
            data-track="see-tracker-nights"
            data-track-id={tracker}
            onClick={() => onOpenTracker(tracker)}
          >
            See {possessive} nights
          </LinkButton>
        </p>
      )}
    </li>
  )
}

/** `52 of the last 60 nights` */
function trackerNightsWords({ nights }: NightsData, tracker: NightTracker, today: Day): string {
  const days = nights[tracker].map(({ day }) => day).filter((day) => day <= today)
  const first = days.at(-1)
  if (!first || first > addDays(today, -59)) return `${countNoun(days.length, 'night', 'nights')} so far`
  const before = addDays(today, -60)
  return `${days.filter((day) => day > before).length} of the last 60 nights`
}

function ReconnectHint({ rows, today }: { readonly rows: readonly Row[]; readonly today: Day }) {
  const lost = rows.find(({ trouble }) => trouble?.kind === 'reconnect')
  const [working, ...others] = rows.filter(({ trouble }) => !trouble)
  if (!lost?.trouble || !working) return null
  const { name, yours } = sleepTrackers[lost.tracker]
  const used = others.length === 0 ? `${sleepTrackers[working.tracker].yours} alone` : 'your other trackers'
  return (
    <Text size="small" tone="soft" className={styles.hint}>
      Since {formatRelativeDay(lost.trouble.since, today)}, Ormelo has used {used}. Reconnect {name} to use{' '}
      {yours} again.
    </Text>
  )
}
