import type { RideSuggestions, SuggestedRide, WorkoutSummary } from '#core/contract/records/library-views.ts'
import { formatDuration } from '#core/words/durations.ts'
import { suggestionZoneWord } from '#core/workouts/suggest-rides.ts'
import { Button } from '../../../kit/Button.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { RideMark } from '../../../parts/marks/RideMark.tsx'
import { WorkoutProfile } from '../../../parts/profile/WorkoutProfile.tsx'
import { useWay } from '../../../parts/way/way.ts'
import styles from './SuggestedRides.module.css'
import type { ShownSuggestions } from './use-suggestions.ts'

interface SuggestedRidesProps {
  readonly suggestions: ShownSuggestions
  /** They stand in the place of the day's card. */
  readonly asCard: boolean
  readonly onOpen: (workout: WorkoutSummary) => void
  /** Where rides are possible. */
  readonly onRide?: ((workout: WorkoutSummary) => void) | undefined
  readonly onRetry: () => void
}

/** Workouts of the library for today, while no plan says what to ride. */
export function SuggestedRides({ suggestions, asCard, onRetry, ...ways }: SuggestedRidesProps) {
  return (
    <section aria-labelledby="suggested-rides" data-track-area="suggested-rides" className={styles.section}>
      <h2 id="suggested-rides" className={asCard ? styles.hero : styles.title}>
        {asCard ? 'Pick today’s ride' : 'Suggested rides'}
      </h2>
      {suggestions === 'loading' && (
        <Surface padding="none" className={styles.space} aria-busy="true">
          <LoadingLine>Looking through the library…</LoadingLine>
        </Surface>
      )}
      {typeof suggestions === 'object' && <Suggestions {...suggestions} {...ways} />}
      {suggestions === 'failed' && (
        <div role="alert" className={styles.failed}>
          <p>The library didn’t load.</p>
          <Button onClick={onRetry}>Try again</Button>
        </div>
      )}
    </section>
  )
}

type Ways = Pick<SuggestedRidesProps, 'onOpen' | 'onRide'>

function Suggestions({ basis, entries, ...ways }: RideSuggestions & Ways) {
  const openWorkouts = useWay().to({ screen: 'workouts' })
  return (
    <>
      {entries.length === 0 && <Text tone="soft">No rides in the library yet.</Text>}
      {entries.length > 0 && basis !== 'rides' && (
        <Text tone="soft">
          {basis === 'noRides' ? 'No' : 'Few'} rides of yours here yet, so these are picked by length.
        </Text>
      )}
      <Surface as="ul" padding="none" className={styles.list}>
        {entries.map((entry) => (
          <Row key={entry.workout.id} entry={entry} {...ways} />
        ))}
      </Surface>
      {openWorkouts && (
        <Button
          variant="ghost"
          flush="start"
          className={styles.browse}
          data-track="browse-library"
          onClick={openWorkouts}
        >
          Browse the library
        </Button>
      )}
    </>
  )
}

function Row(props: Ways & { readonly entry: SuggestedRide }) {
  const { entry, onOpen, onRide } = props
  const { workout, reason } = entry
  return (
    <li className={styles.row} data-track-id={workout.id}>
      <WorkoutProfile steps={workout.steps} size="small" className={styles.profile} />
      <div className={styles.words}>
        <button type="button" className={styles.name} data-track="workout" onClick={() => onOpen(workout)}>
          {workout.name}
        </button>
        <Text size="small" tone="soft" tabular>
          {workoutFacts(workout)}
        </Text>
        <Text size="small">{reason}</Text>
      </div>
      {onRide && (
        <Button data-track="ride" aria-label={`Ride ${workout.name}`} onClick={() => onRide(workout)}>
          <RideMark />
          Ride
        </Button>
      )}
    </li>
  )
}

function workoutFacts({ durationSeconds, dominantZone, load }: WorkoutSummary): string {
  return `${formatDuration(durationSeconds)} · ${suggestionZoneWord(dominantZone)} · Load ${Math.round(load)}`
}
