import { type KeyboardEvent, type MouseEvent, memo, useState } from 'react'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { zoneOfPct } from '#core/training/zones.ts'
import { stepPowerPct } from '#core/workouts/editing/draft-intensity.ts'
import { zoneColorVar } from '../../parts/marks/zone-color.ts'
import type { SelectMode } from './editor-state.ts'
import styles from './StepList.module.css'
import { stepWords } from './step-words.ts'
import { useListRows } from './use-list-rows.ts'

interface StepListProps {
  readonly steps: readonly WorkoutStep[]
  readonly selection: readonly number[]
  readonly ftpWatts: number
  readonly onSelect: (index: number, mode: SelectMode) => void
}

const keySteps: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }

/** The steps in words, for riders who don't see or point at the graph. */
export const StepList = memo(function StepList({ steps, selection, ftpWatts, onSelect }: StepListProps) {
  const { measure, rows } = useListRows(steps.length)
  const [current, setCurrent] = useState(0)
  const selected = new Set(selection)

  const onKeyDown = (event: KeyboardEvent<HTMLOListElement>) => {
    const change = keySteps[event.key]
    if (!change || event.altKey || event.metaKey || event.ctrlKey) return
    // also at the ends, where it would else change the selected steps
    event.preventDefault()
    const buttons = event.currentTarget.querySelectorAll('button')
    const next = [...buttons].indexOf(event.target as HTMLButtonElement) + change
    const button = buttons[next]
    if (!button) return
    button.focus()
    if (event.shiftKey) onSelect(next, 'range')
  }

  return (
    <ol
      ref={measure}
      className={styles.list}
      style={{ gridTemplateRows: `repeat(${rows}, auto)` }}
      aria-label="Steps"
      onKeyDown={onKeyDown}
    >
      {steps.map((step, index) => (
        <StepRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a step has no other name than its place
          key={index}
          index={index}
          step={step}
          selected={selected.has(index)}
          // one stop for the Tab key; arrows move within the list
          reached={index === Math.min(current, steps.length - 1)}
          ftpWatts={ftpWatts}
          onSelect={onSelect}
          onFocus={setCurrent}
        />
      ))}
    </ol>
  )
})

const StepRow = memo(function StepRow(props: {
  readonly index: number
  readonly step: WorkoutStep
  readonly selected: boolean
  readonly reached: boolean
  readonly ftpWatts: number
  readonly onSelect: StepListProps['onSelect']
  readonly onFocus: (index: number) => void
}) {
  const { index, step, selected, reached, ftpWatts, onSelect, onFocus } = props
  const words = stepWords(step, ftpWatts)
  const pct = stepPowerPct(step)
  return (
    <li>
      <button
        type="button"
        className={styles.step}
        aria-pressed={selected}
        aria-label={`Step ${index + 1}, ${words}`}
        tabIndex={reached ? 0 : -1}
        data-track="step"
        onFocus={() => onFocus(index)}
        onClick={(event) => onSelect(index, modeOf(event))}
      >
        <span
          className={styles.swatch}
          data-kind={step.kind}
          style={{ color: zoneColorVar(pct === undefined ? undefined : zoneOfPct(pct)) }}
        />
        <span className={styles.number}>{index + 1}</span>
        <span className={styles.words}>{words}</span>
      </button>
    </li>
  )
})

function modeOf({ shiftKey, metaKey, ctrlKey }: MouseEvent): SelectMode {
  if (shiftKey) return 'range'
  return metaKey || ctrlKey ? 'toggle' : 'one'
}
