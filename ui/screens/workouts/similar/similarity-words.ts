import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { formatDuration } from '#core/words/durations.ts'
import { minusSign } from '#core/words/numbers.ts'

interface Delta {
  readonly text: string
  readonly tone: 'more' | 'less' | 'same'
}

/** The time that the rider usually has on a weekday. */
export interface DaySlot {
  readonly seconds: number
  readonly dayName: string
}

type Weighed = Pick<WorkoutSummary, 'durationSeconds' | 'load' | 'effort'>

/** How a workout differs from the one it would stand in for. */
function similarityDeltas(workout: Weighed, reference: Weighed): readonly Delta[] {
  const differenceOf = (figure: (of: Weighed) => number) =>
    Math.round(figure(workout)) - Math.round(figure(reference))
  const minutes = differenceOf(({ durationSeconds }) => durationSeconds / 60)
  return [
    minutes === 0
      ? { text: 'Same length', tone: 'same' }
      : {
          text: `${formatDuration(Math.abs(minutes) * 60)} ${minutes > 0 ? 'longer' : 'shorter'}`,
          tone: toneOf(minutes),
        },
    signedDelta(
      'load',
      differenceOf(({ load }) => load),
      String,
    ),
    signedDelta(
      'effort',
      differenceOf(({ effort }) => effort * 100),
      (hundredths) => (hundredths / 100).toFixed(2),
    ),
  ]
}

function slotDelta({ durationSeconds }: Weighed, { seconds, dayName }: DaySlot): Delta {
  const over = durationSeconds - seconds
  return over <= 0
    ? { text: `Fits your ${dayName}`, tone: 'less' }
    : { text: `${formatDuration(Math.ceil(over / 60) * 60)} over your ${dayName}`, tone: 'more' }
}

/** What stands under a workout in a list, with or without one to compare it with. */
export function rowDeltas(workout: Weighed, reference?: Weighed, slot?: DaySlot): readonly Delta[] {
  if (reference) {
    return [...(slot ? [slotDelta(workout, slot)] : []), ...similarityDeltas(workout, reference)]
  }
  return slot && workout.durationSeconds > slot.seconds
    ? [{ text: `Longer than your ${slot.dayName}`, tone: 'more' }]
    : []
}

/** Those that fit the day first; else the order stays. */
export function orderBySlotFit<W extends Weighed>(items: readonly W[], slot?: DaySlot): readonly W[] {
  if (!slot) return items
  const fits = ({ durationSeconds }: W) => durationSeconds <= slot.seconds
  return [...items.filter(fits), ...items.filter((item) => !fits(item))]
}

/** `45 min`, `1 h` or `1 h 15`, as short as a chip has to be. */
export function lengthChipText(seconds: number): string {
  const minutes = Math.round(seconds / 60)
  if (minutes < 60) return `${minutes} min`
  return minutes % 60 === 0 ? `${minutes / 60} h` : `${Math.floor(minutes / 60)} h ${minutes % 60}`
}

function signedDelta(what: 'load' | 'effort', difference: number, write: (size: number) => string): Delta {
  if (difference === 0) return { text: `Same ${what}`, tone: 'same' }
  const sign = difference > 0 ? '+' : minusSign
  const name = what === 'load' ? 'Load' : 'Effort'
  return { text: `${name} ${sign}${write(Math.abs(difference))}`, tone: toneOf(difference) }
}

function toneOf(difference: number): Delta['tone'] {
  return difference > 0 ? 'more' : 'less'
}
