import type { PointerEvent as PointerPress } from 'react'
import type { StepsByWorkout } from '#core/schedule/day-items.ts'
import { hasHeartSteps } from '#core/training/heart/heart-step-setup.ts'
import { formatShortDuration } from '#core/words/durations.ts'
import { lowerFirst } from '#core/words/phrases.ts'
import { Button } from '../../../kit/Button.tsx'
import { classes } from '../../../kit/classes.ts'
import { Facts } from '../../../kit/Facts.tsx'
import { Icon } from '../../../kit/Icon.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import { WorkoutProfile } from '../../../parts/profile/WorkoutProfile.tsx'
import { HeartBadge } from '../../../parts/today/HeartBadge.tsx'
import { ReplaceWithRide } from '../../../parts/today/ReplaceWithRide.tsx'
import { SmallRideShape } from '../../rides/index.ts'
import styles from './DayEntry.module.css'
import type { DayActions, WeekDayCardState } from './day-actions.ts'
import { entryFacts, entryMarks, goneMark } from './entry-words.ts'
import type { LaneEntry } from './week-day.ts'

interface DayEntryProps
  extends Pick<DayActions, 'onOpenEntry' | 'onRestore' | 'onReplaceRide'>,
    Pick<WeekDayCardState, 'steps' | 'replacingKey' | 'replaceFailed'> {
  readonly entry: LaneEntry
  /** The day's own heading says already why it is not ridden. */
  readonly toldByDay?: boolean
  readonly dragging?: boolean
  readonly onDragStart?: ((event: PointerPress<HTMLElement>) => void) | undefined
}

/** A ride or planned ride of one day. */
export function DayEntry(props: DayEntryProps) {
  const {
    entry,
    toldByDay = false,
    dragging = false,
    onDragStart,
    onOpenEntry,
    onRestore,
    onReplaceRide,
  } = props
  const look = classes(
    styles.entry,
    goneMark(entry) && styles.gone,
    onDragStart && styles.movable,
    dragging && styles.dragging,
  )
  const body = <EntryBody entry={entry} steps={props.steps} toldByDay={toldByDay} />
  if (entry.kind === 'skipped') {
    return (
      <div className={look}>
        {body}
        {onRestore && (
          <Button
            variant="ghost"
            aria-label={`Restore ${entry.name}`}
            data-track="restore-workout"
            data-track-id={entry.row.id}
            onClick={() => onRestore(entry.row)}
          >
            Restore
          </Button>
        )}
      </div>
    )
  }
  const replaceWith = entry.kind === 'ridden' ? undefined : entry.replaceWith
  return (
    <div className={look}>
      <button
        type="button"
        className={styles.press}
        data-track={`day-${entry.kind}`}
        disabled={!onOpenEntry}
        onPointerDown={onDragStart}
        onClick={() => onOpenEntry?.(entry)}
      >
        {body}
      </button>
      {entry.kind !== 'ridden' && replaceWith && onReplaceRide && (
        <ReplaceWithRide
          planned={entry.name}
          rides={replaceWith}
          busy={props.replacingKey === entry.key}
          failed={props.replaceFailed?.key === entry.key}
          onReplace={(ride) => onReplaceRide(entry.row, ride)}
        />
      )}
    </div>
  )
}

/** How an entry reads, also while it is dragged. */
export function EntryBody(props: {
  readonly entry: LaneEntry
  readonly steps: StepsByWorkout
  readonly toldByDay?: boolean
}) {
  const { entry, steps, toldByDay = false } = props
  const facts = entryFacts(entry)
  const gone = goneMark(entry)
  const marks = entryMarks(entry).filter(({ word }) => !(toldByDay && word === gone?.word))
  const free = entry.kind === 'ridden' && entry.free
  const workout = entryWorkoutSteps(entry, steps)
  return (
    <span className={styles.body}>
      <span className={styles.shape} style={{ color: zoneColorVar(entry.zone) }} aria-hidden="true">
        <EntryProfile entry={entry} steps={steps} />
      </span>
      <span className={styles.words}>
        <span className={styles.name}>
          {free ? (
            <span>Rode {formatShortDuration(entry.ride.metrics.durationSeconds)}</span>
          ) : (
            (entry.title ?? <em>{entry.name}</em>)
          )}
          {workout && hasHeartSteps(workout) && <HeartBadge passive size="small" />}
        </span>
        {toldByDay && gone && <VisuallyHidden>{gone.word}. </VisuallyHidden>}
        <span className={styles.facts}>
          <Facts>
            {entry.title && !free && <em>{entry.name}</em>}
            {facts || undefined}
            {marks.map(({ icon, word }) => (
              <span key={word} className={styles.mark}>
                <Icon name={icon} /> {word}
              </span>
            ))}
          </Facts>
        </span>
        {entry.kind === 'planned' && <VisuallyHidden> planned</VisuallyHidden>}
        {entry.kind !== 'ridden' && entry.marker && (
          <VisuallyHidden>, {lowerFirst(entry.marker)}</VisuallyHidden>
        )}
      </span>
    </span>
  )
}

function EntryProfile({ entry, steps }: { readonly entry: LaneEntry; readonly steps: StepsByWorkout }) {
  if (entry.kind === 'ridden') return <SmallRideShape key={entry.key} ride={entry.ride} />
  const workout = entryWorkoutSteps(entry, steps)
  if (!workout) return null
  return <WorkoutProfile size="small" steps={workout} state={entry.kind === 'planned' ? 'plan' : 'ghost'} />
}

function entryWorkoutSteps(entry: LaneEntry, steps: StepsByWorkout) {
  const { workoutId } = entry.kind === 'ridden' ? entry.ride : entry.row
  const known = workoutId === undefined ? undefined : steps.get(workoutId)
  return entry.kind === 'ridden' ? (entry.ride.steps ?? known) : known
}
