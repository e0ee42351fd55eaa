import { type Day, daysBetween } from '../../base/days.ts'
import type { EntityId } from '../../base/ids.ts'
import type { ChangeKind, OccasionChange, PlanChange } from '../../contract/records/goal-records.ts'
import type { StandingAnswers } from '../../contract/records/schedule-views.ts'
import type { Occasion, OccasionDecision } from './occasion.ts'
import type { OccasionContext } from './occasion-context.ts'

/** Close to the event nobody is made to ride harder without being asked. */
const carefulDaysBeforeEvent = 14
const carefulKinds: readonly ChangeKind[] = ['harder', 'range']

type Way = 'make' | 'ask' | 'askAlone'

/** Which changes are made at once, and which are asked. `made`: by this occasion and by others, undone ones included. */
export function decideOccasion(
  occasion: Occasion,
  context: OccasionContext,
  standing: StandingAnswers,
  made: readonly PlanChange[],
): OccasionDecision {
  const changes = changesNow(occasion, context.inProgress)
  if (occasion.answered || changes.length === 0) return { make: changes, ask: [], askAlone: [] }
  if (occasion.fromFeelOrWatts && context.calibration?.state === 'failed' && !context.calibrationPutOff) {
    return { make: [], ask: [], askAlone: [], blocked: 'calibration' }
  }
  const ways = changes.map((change) => wayFor(occasion, change, context, { standing, made }))
  const mostCareful = (['askAlone', 'ask', 'make'] as const).find((way) => ways.includes(way))
  const going = (way: Way) =>
    changes.filter((_, index) => (isOneMove(occasion) ? mostCareful : ways[index]) === way)
  const [ask, askAlone] = [going('ask'), going('askAlone')]
  const asked = new Set(ask.flatMap(({ needs }) => needs))
  const [kind] = asked
  return {
    make: going('make'),
    ask,
    askAlone,
    ...(kind && asked.size === 1 && askAlone.length === 0 ? { alwaysKind: kind } : {}),
  }
}

/** A ride that is under way is left alone. */
function changesNow(occasion: Occasion, inProgress: EntityId | undefined): Occasion['changes'] {
  const changes = occasion.changes.filter(({ scheduledId }) => !scheduledId || scheduledId !== inProgress)
  return isOneMove(occasion) && changes.length < occasion.changes.length ? [] : changes
}

/** A ride comes to a day only together with the change that makes room for it. */
function isOneMove({ rule }: Occasion): boolean {
  return rule === 'L2'
}

function wayFor(
  { id, ridersOwn }: Occasion,
  change: OccasionChange,
  { rows, today, eventDate, chosen }: OccasionContext,
  { standing, made }: { readonly standing: StandingAnswers; readonly made: readonly PlanChange[] },
): Way {
  const { scheduledId, needs, op } = change
  const row = scheduledId ? rows.get(scheduledId) : undefined
  const addsMinutes =
    op.op === 'replace' && row?.durationSeconds !== undefined && op.seconds > row.durationSeconds
  const isRidersOwn = ridersOwn || (row !== undefined && (!row.scheduleId || chosen?.has(row.id)))
  // what the rider has brought back by an undo is theirs too
  const isChangedAlready = made.some(
    (earlier) =>
      scheduledId &&
      earlier.scheduledId === scheduledId &&
      earlier.groupId !== id &&
      earlier.undoHow !== 'later_answer',
  )
  if (needs.length === 0 || addsMinutes || isRidersOwn || isChangedAlready) return 'askAlone'
  const isNear = isSoon(today, eventDate)
  const mayBeMade = (kind: ChangeKind) => standing[kind] && !(isNear && carefulKinds.includes(kind))
  return needs.every(mayBeMade) ? 'make' : 'ask'
}

function isSoon(today: Day, eventDate: Day | undefined): boolean {
  if (!eventDate) return false
  const days = daysBetween(today, eventDate)
  return days >= 0 && days <= carefulDaysBeforeEvent
}
