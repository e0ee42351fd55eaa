import type { ReactNode } from 'react'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { type GridLayout, LongGrid } from '../../../kit/list/LongGrid.tsx'

const rowHeight = 286
const narrowestCard = 280
const gap = 16

/** Cards in as many columns as fit. */
export function WorkoutGrid(props: {
  readonly items: readonly WorkoutSummary[]
  readonly total: number
  readonly draw: (workout: WorkoutSummary) => ReactNode
}) {
  return <LongGrid {...props} label="Workouts" layoutFor={layoutFor} />
}

function layoutFor(width: number): GridLayout {
  return { columns: Math.max(1, Math.floor((width + gap) / (narrowestCard + gap))), rowHeight, gap }
}
