import { Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { customWorkoutLimits } from '#core/contract/records/limits.ts'
import { hasHeartSteps } from '#core/training/heart/heart-step-setup.ts'
import { workoutTitle } from '#core/training/workouts/workout-title.ts'
import { formatDuration } from '#core/words/durations.ts'
import { formatEffort } from '#core/words/efforts.ts'
import { zoneName } from '#core/words/zones.ts'
import type { DialogProps } from '../../../kit/dialog/Dialog.tsx'
import { Facts } from '../../../kit/Facts.tsx'
import { RenameForm } from '../../../kit/form/RenameForm.tsx'
import { IconButton } from '../../../kit/IconButton.tsx'
import { TestChip } from '../../../parts/marks/TestChip.tsx'
import { HeartBadge } from '../../../parts/today/HeartBadge.tsx'
import { WhyButton } from '../../../parts/why/WhyButton.tsx'
import styles from './detail-heading.module.css'
import type { WorkoutDetailSheetProps } from './detail-props.ts'
import { ScheduleLine } from './ScheduleLine.tsx'
import type { DetailSheet } from './use-detail-sheet.ts'

type Heading = Pick<
  DialogProps,
  | 'titleItalic'
  | 'titleAction'
  | 'titleEditor'
  | 'byname'
  | 'bynameAction'
  | 'bynameEditor'
  | 'badge'
  | 'description'
> & { readonly title: string }

/** How the rider changes the name of a workout of their own. */
interface Renaming {
  readonly open: boolean
  readonly onOpen: () => void
  readonly onSave: (name: string) => Promise<void>
  readonly onCancel: () => void
}

export function detailHeading(
  sheet: DetailSheet,
  props: WorkoutDetailSheetProps,
  parts: { readonly today: Day; readonly renaming: Renaming; readonly onExplainTest: () => void },
): Heading {
  const { shown, view, question } = sheet
  const { workout } = shown
  if (view === 'similar') return { title: 'Similar rides', description: likeWords(workout) }
  const names = question
    ? { title: question.words }
    : workoutNames(workout, workout.ownerId ? parts.renaming : undefined)
  return {
    ...names,
    badge: workoutBadge(sheet, parts.onExplainTest),
    description: placeWords(sheet, props, parts.today),
  }
}

/** The name of a workout, under what it is when that can be said. */
function workoutNames(workout: WorkoutSummary, renaming: Renaming | undefined): Heading {
  const { name } = workout
  const title = workoutTitle(workout)?.full
  const pencil = renaming && (
    <IconButton label="Rename" size="sm" variant="ghost" className={styles.pencil} onClick={renaming.onOpen}>
      <Pencil size={16} aria-hidden="true" />
    </IconButton>
  )
  const editor = renaming?.open && (
    <RenameForm
      inline
      initial={name}
      maxLength={customWorkoutLimits.name}
      onSave={renaming.onSave}
      onCancel={renaming.onCancel}
    />
  )
  return title
    ? { title, byname: name, bynameAction: pencil, bynameEditor: editor }
    : { title: name, titleItalic: !workout.ownerId, titleAction: pencil, titleEditor: editor }
}

function workoutBadge({ shown, ramp, question }: DetailSheet, onExplainTest: () => void): ReactNode {
  const { test, steps } = shown.workout
  if (ramp) return <TestChip />
  if (test === 'heart') {
    return (
      <>
        <TestChip kind="heart" />
        <WhyButton label="Why? The heart rate test" onClick={onExplainTest} />
      </>
    )
  }
  return !question && hasHeartSteps(steps) && <HeartBadge />
}

/** Where the workout stands on the calendar, and what it would stand in for. */
function placeWords(
  { picked, firstName }: DetailSheet,
  { planned, adding }: WorkoutDetailSheetProps,
  today: Day,
): ReactNode {
  if (adding) return formatShortDate(adding.date, today)
  const instead = picked && <em>{firstName}</em>
  if (!planned) return instead && <>Instead of {instead}</>
  return <ScheduleLine line={planned.line} instead={instead} />
}

/** `Like Long Hollow · 1 h · Load 74 · Effort 0.86 · Threshold` */
function likeWords({ name, durationSeconds, load, effort, dominantZone }: WorkoutSummary): ReactNode {
  const facts = [
    formatDuration(durationSeconds),
    `Load ${Math.round(load)}`,
    `Effort ${formatEffort(effort)}`,
    zoneName(dominantZone),
  ]
  return (
    <Facts>
      <span>
        Like <em>{name}</em>
      </span>
      {facts}
    </Facts>
  )
}
