import type { EntityId } from '../base/ids.ts'
import type { WorkoutStep } from '../contract/records/workout-records.ts'
import { stepMeanPct, stepPeakPct } from '../training/workouts/workout-targets.ts'
import { type PowerZoneNumber, zoneOfPct } from '../training/zones.ts'

/** A kind of training, as plans and workout families name it, with the power zone it belongs to. */
type CatalogZone = {
  readonly id: EntityId
  readonly zone: PowerZoneNumber
  readonly name: string
}

// lookups take the first match, so the order counts
const trainingZoneIds: readonly CatalogZone[] = [
  { id: 'zn_00VXh7GJE4T4LFJzgCYa', zone: 1, name: 'Recovery' },
  { id: 'zn_00VXh7GJEKy4KTeCyN9T', zone: 2, name: 'Endurance' },
  { id: 'zn_00VXh7GJEwj014VoXPww', zone: 3, name: 'Tempo' },
  { id: 'zn_00VXh7GJElhYpjly0sk1', zone: 4, name: 'Sweet spot' },
  { id: 'zn_00VbqbqqiI6MbZ5O6mZl', zone: 3, name: 'Sweet spot' },
  { id: 'zn_00VXh7GJEZcdJoeZRMuM', zone: 4, name: 'Threshold' },
  { id: 'zn_00VXh7GJEuqvwD0zPbjT', zone: 5, name: 'VO2 max' },
  { id: 'zn_00VXh7GJERIrd15Z4hoh', zone: 6, name: 'Anaerobic' },
  { id: 'zn_00VXh7GJEkIJOqjQGIth', zone: 7, name: 'Sprint' },
]
const zonesById = new Map(trainingZoneIds.map((row) => [row.id, row]))

const thresholdPct = 95
const sweetSpotPct = 88

/** The kind of training a workout gives. Its power zone alone can't tell tempo, sweet spot and threshold apart. */
export function catalogZoneOf(workout: {
  readonly dominantZone: PowerZoneNumber
  readonly steps: readonly WorkoutStep[]
}): CatalogZone {
  const { dominantZone, steps } = workout
  if (dominantZone === 4) {
    return zoneNamed(
      steps.some((step) => (stepPeakPct(step) ?? 0) >= thresholdPct) ? 'Threshold' : 'Sweet spot',
      4,
    )
  }
  if (dominantZone === 3) return zoneNamed(isMostlySweetSpot(steps) ? 'Sweet spot' : 'Tempo', 3)
  return trainingZoneIds.find((row) => row.zone === dominantZone)!
}

export function zoneIdOf(name: string, zone?: PowerZoneNumber): EntityId {
  return zoneNamed(name, zone).id
}

export function trainingZoneById(id: string | undefined): CatalogZone | undefined {
  return id === undefined ? undefined : zonesById.get(id)
}

function zoneNamed(name: string, zone?: PowerZoneNumber): CatalogZone {
  const rows = trainingZoneIds.filter((row) => row.name === name)
  const row =
    zone === undefined ? (rows.find(isThresholdBand) ?? rows[0]) : rows.find((row) => row.zone === zone)
  if (row) return row
  throw new Error(`No training zone named "${name}"${zone === undefined ? '' : ` in zone ${zone}`}`)
}

function isThresholdBand(row: CatalogZone): boolean {
  return row.zone === 4
}

function isMostlySweetSpot(steps: readonly WorkoutStep[]): boolean {
  let sweetSpotSeconds = 0
  let tempoSeconds = 0
  for (const step of steps) {
    const pct = stepMeanPct(step)
    if (pct === undefined || zoneOfPct(pct) !== 3) continue
    if (pct >= sweetSpotPct) sweetSpotSeconds += step.seconds
    else tempoSeconds += step.seconds
  }
  return sweetSpotSeconds > tempoSeconds
}
