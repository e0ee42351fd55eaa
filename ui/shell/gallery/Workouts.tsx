import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { Chip } from '../../kit/Chip.tsx'
import { ListRow } from '../../kit/list/ListRow.tsx'
import { ListRows } from '../../kit/list/ListRows.tsx'
import { ZoneDot } from '../../parts/marks/ZoneDot.tsx'
import { WorkoutProfile } from '../../parts/profile/WorkoutProfile.tsx'
import { TodayCard } from '../../parts/today/TodayCard.tsx'
import { Section } from './Section.tsx'

const climbs: readonly WorkoutStep[] = [
  { kind: 'ramp', seconds: 600, fromPct: 45, toPct: 75 },
  ...[1, 2, 3].flatMap((): WorkoutStep[] => [
    { kind: 'steady', seconds: 720, pct: 92 },
    { kind: 'steady', seconds: 240, pct: 50 },
  ]),
  { kind: 'ramp', seconds: 360, fromPct: 60, toPct: 40 },
]
const sprints: readonly WorkoutStep[] = [
  { kind: 'steady', seconds: 600, pct: 62 },
  ...[112, 118, 132, 155].flatMap((pct): WorkoutStep[] => [
    { kind: 'steady', seconds: 60, pct },
    { kind: 'steady', seconds: 120, pct: 50 },
  ]),
  { kind: 'free', seconds: 300 },
]
const held: readonly WorkoutStep[] = [
  { kind: 'steady', seconds: 300, pct: 50 },
  { kind: 'heart', seconds: 1800, pct: 70, planPct: 65 },
]
const ramp: readonly WorkoutStep[] = [
  { kind: 'steady', seconds: 300, pct: 45 },
  ...Array.from(
    { length: 9 },
    (_, step): WorkoutStep => ({ kind: 'steady', seconds: 60, pct: 52 + 6 * step }),
  ),
  { kind: 'steady', seconds: 300, pct: 40 },
]
const ridden = {
  ftp: 250,
  watts: Array.from({ length: 3000 }, (_, second) => {
    const hard = second > 600 && (second - 600) % 960 < 720
    return (hard ? 228 : 120) + 18 * Math.sin(second / 7) + 9 * Math.sin(second / 2.3)
  }),
}

export function Workouts() {
  return (
    <>
      <TodayCard
        ride={{
          name: 'Long Hollow',
          zone: 4,
          zoneLabel: 'Sweet spot',
          minutes: 62,
          steps: climbs,
          structure: '3 × 12 min at 92%',
          description:
            'Three steady climbs just under your threshold, with enough rest to do each of them well.',
          facts: [
            { label: 'Length', value: '1 h 02 min' },
            { label: 'Load', value: '74' },
            { label: 'Highest', value: '230 W' },
          ],
        }}
        reason="You slept well and Thursday is free, so today takes the week’s hard ride."
        onRide={() => {}}
        onSteps={() => {}}
      />
      <TodayCard rest={{ words: 'Your legs get stronger today, not tomorrow.' }} />
      <Section title="Profiles">
        <WorkoutProfile steps={sprints} size="large" />
        <WorkoutProfile steps={held} />
        <WorkoutProfile
          steps={ramp}
          continues={{ cooldownSteps: 1, startPct: 52, stepPct: 6, stepSeconds: 60 }}
        />
        <WorkoutProfile steps={climbs} ridden={ridden} state="ridden" size="large" />
        <WorkoutProfile steps={climbs} ridden={ridden} state="traced" size="large" />
        <WorkoutProfile steps={climbs} state="ghost" />
      </Section>
      <Section title="A list of workouts">
        <ListRows inset density="roomy">
          {[climbs, sprints, held].map((steps, index) => (
            <ListRow
              key={steps.length}
              onPress={() => {}}
              trailing={
                <div style={{ width: 160 }}>
                  <WorkoutProfile steps={steps} size="small" />
                </div>
              }
            >
              <strong>
                <em>{['Long Hollow', 'Short Fuse', 'Even Keel'][index]}</em>
              </strong>{' '}
              {index === 1 && <Chip>Custom</Chip>}
              <div style={{ color: 'var(--text-soft)', font: 'var(--type-small)' }}>
                <ZoneDot zone={index === 1 ? 5 : 4} /> 1 h 2 min · Load 74 · Effort 0.86
              </div>
            </ListRow>
          ))}
        </ListRows>
      </Section>
    </>
  )
}
