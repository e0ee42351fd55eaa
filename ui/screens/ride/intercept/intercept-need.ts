import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'

interface PlannedRow {
  readonly id: EntityId
  readonly date: Day
}

interface PickedWorkout {
  readonly workoutId: EntityId
}

/** What is needed of a plan change that waits for the rider's answer. */
export interface WaitingProposal<Row extends PlannedRow, Pick extends PickedWorkout> {
  readonly answered?: unknown
  readonly changes: readonly {
    readonly date: Day
    /** Null takes the ride away; absent leaves it as it is. */
    readonly after?: unknown
    readonly row?: Row
    readonly movedRow?: Row
    readonly pick?: Pick
  }[]
}

/** What the waiting change offers for today. */
export type ProposedRide<Row, Pick> =
  | { readonly kind: 'moved'; readonly row: Row; readonly from: Day }
  | { readonly kind: 'picked'; readonly pick: Pick; readonly row: Row }

interface InterceptNeed<Row, Pick> {
  readonly dayChanged: boolean
  readonly proposalPending: boolean
  readonly proposed?: ProposedRide<Row, Pick>
}

/** Why a tapped ride should not start at once: its day has passed, or a change to today waits for an answer. */
export function interceptNeed<Row extends PlannedRow, Pick extends PickedWorkout>(
  tapped: Row | undefined,
  today: Day,
  proposal: WaitingProposal<Row, Pick> | undefined,
  tappedWorkoutId: EntityId | undefined,
): InterceptNeed<Row, Pick> | undefined {
  const dayChanged = tapped !== undefined && tapped.date !== today
  const proposed = proposal && proposedRide(proposal, today)
  const covered =
    proposed?.kind === 'moved' ? proposed.row.id === tapped?.id : proposed?.pick.workoutId === tappedWorkoutId
  const proposalPending = proposed !== undefined && !proposal?.answered && !covered
  if (!dayChanged && !proposalPending) return undefined
  return { dayChanged, proposalPending, ...(proposed ? { proposed } : {}) }
}

function proposedRide<Row extends PlannedRow, Pick extends PickedWorkout>(
  { changes }: WaitingProposal<Row, Pick>,
  today: Day,
): ProposedRide<Row, Pick> | undefined {
  for (const { date, after, row, movedRow, pick } of changes) {
    if (date !== today || !after || !row) continue
    if (movedRow) return { kind: 'moved', row: movedRow, from: movedRow.date }
    if (pick) return { kind: 'picked', pick, row }
  }
  return undefined
}
