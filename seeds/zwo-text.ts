import { isSameData } from '#core/base/same-data.ts'
import type { WorkoutStep, WorkoutText } from '#core/contract/records/workout-records.ts'
import { stepSeconds, stepStarts } from '#core/training/workouts/workout-targets.ts'
import type { SeedWorkout } from './seed-workout.ts'

/** The workout as a ZWO file, with the marks in comments by which the library knows it again. */
export function zwoText(workout: SeedWorkout): string {
  const { id, name, description, steps, texts, test, family } = workout
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<!-- ormelo id="${id}" -->`,
    ...(test ? [`<!-- ormelo test="${test}" -->`] : []),
    ...(family ? [`<!-- ormelo family="${family.id}" rung="${family.rung}" -->`] : []),
    '<workout_file>',
    `  <name>${xmlText(name)}</name>`,
    '  <author>Ormelo</author>',
    `  <description>${xmlText(description)}</description>`,
    '  <sportType>bike</sportType>',
    '  <workout>',
    ...elementsOf(steps).flatMap((element) => elementLines(element, texts)),
    '  </workout>',
    '</workout_file>',
    '',
  ].join('\n')
}

type Element = {
  readonly name: string
  readonly attributes: Attributes
  readonly from: number
  readonly to: number
}
type Attributes = Readonly<Record<string, number | undefined>>

function elementLines(element: Element, texts: readonly WorkoutText[]): string[] {
  const opening = `    <${element.name}${attributesText(element.attributes)}`
  const events = texts
    .filter((text) => text.atSeconds >= element.from && text.atSeconds < element.to)
    .map(({ atSeconds, message }) => {
      return `      <textevent timeoffset="${atSeconds - element.from}" message="${xmlText(message)}"/>`
    })
  return events.length === 0 ? [`${opening}/>`] : [`${opening}>`, ...events, `    </${element.name}>`]
}

function elementsOf(steps: readonly WorkoutStep[]): Element[] {
  const { starts, total } = stepStarts(steps)
  const elements: Element[] = []
  for (let index = 0; index < steps.length; ) {
    const repeats = repeatsFrom(steps, index)
    const next = index + (repeats > 1 ? 2 * repeats : 1)
    elements.push({
      ...(repeats > 1 ? intervals(steps[index]!, steps[index + 1]!, repeats) : single(steps[index]!)),
      from: starts[index]!,
      to: starts[next] ?? total,
    })
    index = next
  }
  return elements
}

/** How often this step and the next are ridden in turn from here on. */
function repeatsFrom(steps: readonly WorkoutStep[], index: number): number {
  const [on, off] = [steps[index], steps[index + 1]]
  if (on?.kind !== 'steady' || off?.kind !== 'steady') return 1
  let repeats = 1
  while (isSameData(steps[index + 2 * repeats], on) && isSameData(steps[index + 2 * repeats + 1], off))
    repeats += 1
  return repeats
}

function intervals(on: WorkoutStep, off: WorkoutStep, repeats: number) {
  const [first, second] = [single(on).attributes, single(off).attributes]
  return {
    name: 'IntervalsT',
    attributes: {
      Repeat: repeats,
      OnDuration: first.Duration,
      OffDuration: second.Duration,
      OnPower: first.Power,
      OffPower: second.Power,
      Cadence: first.Cadence,
      CadenceResting: second.Cadence,
    },
  }
}

function single(step: WorkoutStep): { readonly name: string; readonly attributes: Attributes } {
  const Duration = stepSeconds(step)
  switch (step.kind) {
    case 'steady':
      return {
        name: 'SteadyState',
        attributes: { Duration, Power: step.pct / 100, Cadence: step.cadenceRpm },
      }
    case 'ramp':
      return {
        name: 'Ramp',
        attributes: {
          Duration,
          PowerLow: step.fromPct / 100,
          PowerHigh: step.toPct / 100,
          Cadence: step.cadenceRpm,
        },
      }
    case 'heart':
      return {
        name: 'SteadyState',
        attributes: {
          Duration,
          Power: step.planPct / 100,
          OrmeloHeart: step.pct / 100,
          Cadence: step.cadenceRpm,
        },
      }
    case 'free':
      return { name: 'FreeRide', attributes: { Duration } }
  }
}

function attributesText(attributes: Attributes): string {
  return Object.entries(attributes)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join('')
}

function xmlText(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
}
