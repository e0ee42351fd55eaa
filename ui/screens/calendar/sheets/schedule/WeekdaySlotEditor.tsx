import { type ReactNode, useId } from 'react'
import { weekdayNames } from '#core/base/day-words.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { DayChange } from '#core/schedule/day-change.ts'
import { weekQuestionTimings } from '#core/schedule/rhythm/rhythm-thresholds.ts'
import { dayMinutes, slotMinuteChoices } from '#core/schedule/usual-week.ts'
import { formatMinutes } from '#core/words/durations.ts'
import { ButtonChoice } from '../../../../kit/form/ButtonChoice.tsx'
import styles from './WeekdaySlotEditor.module.css'

export type EditedSlot = Pick<WeekSlot, 'kind' | 'minutes' | 'source' | 'learnedCount'>

interface WeekdaySlotEditorProps {
  readonly weekday: number
  readonly slot: EditedSlot | undefined
  readonly onChange: (change: DayChange) => void
  /** What the rides say about the day. */
  readonly evidence?: ReactNode
}

const offValue = 'off'
/** Offered only to a day that has it already. */
const shortestOffered = 30

/** How long the rider has on one day of the week. */
export function WeekdaySlotEditor({ weekday, slot, onChange, evidence }: WeekdaySlotEditorProps) {
  const id = useId()
  const day = weekdayNames[weekday]!
  const note = editorNote(slot, day)
  const minutes = dayMinutes(slot)
  const choices = slotMinuteChoices.filter((choice) => choice >= shortestOffered || choice === minutes)
  return (
    <section className={styles.editor} aria-labelledby={`${id}day`}>
      <header className={styles.head}>
        <h3 id={`${id}day`}>{day}</h3>
        {note && <p>{note}</p>}
      </header>
      {evidence}
      <ButtonChoice
        look="pills"
        label={`How long can you train on ${day}s?`}
        hint="minutes"
        value={slot?.kind === 'off' ? offValue : minutes?.toString()}
        options={[
          { value: offValue, label: 'Off' },
          ...choices.map((choice) => ({
            value: String(choice),
            label: choice === 120 ? '2 h' : String(choice),
          })),
        ]}
        onChange={(value) => {
          const picked = slotMinuteChoices.find((choice) => String(choice) === value)
          onChange(picked === undefined ? { kind: 'off' } : { kind: 'ride', minutes: picked })
        }}
      />
      <p aria-live="polite" className={styles.live}>
        {minutes !== undefined && `${day}: up to ${formatMinutes(minutes)}.`}
      </p>
    </section>
  )
}

function editorNote(slot: EditedSlot | undefined, day: string): string | undefined {
  if (!slot || slot.kind === 'off') return 'Pick how long you can ride, or Off.'
  if (!slot.learnedCount || slot.source === 'asked') return undefined
  return `From ${slot.learnedCount} of your ${day} rides. If you change it, Ormelo won’t suggest anything for ${day} for ${weekQuestionTimings.handEditSilenceDays} days.`
}
