import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { teachCards } from './teach-cards.ts'
import type { TodayCardItem } from './today-card.ts'

const rampTest: readonly WorkoutStep[] = [
  { kind: 'steady', seconds: 300, pct: 50 },
  ...Array.from({ length: 13 }, (_, minute) => ({
    kind: 'steady' as const,
    seconds: 60,
    pct: 56 + 6 * minute,
  })),
]

/** Every card that Today can show. */
export const todayCards: readonly TodayCardItem[] = [
  ...teachCards,
  {
    id: 'know-ramp-test',
    kind: 'know',
    title: 'A ramp test takes less than half an hour',
    line: 'It gets harder every minute until you can’t go on, and your FTP follows from your best minute.',
    picture: { kind: 'profile', steps: rampTest },
    needs: 'ride',
    paragraphs: [
      {
        text: 'After an easy start the target rises by the same step each minute. Stay seated, keep turning, and stop when you can’t hold it any longer: there is no finish line to reach.',
      },
      {
        text: 'Your FTP is 75% of your best minute. Ormelo shows it when the ride ends and asks before any target changes.',
      },
      { text: 'You find the test in the library, under the filter for tests.' },
    ],
  },
  {
    id: 'know-view-menu',
    kind: 'know',
    title: 'The ride graph shows what you want to see',
    line: 'During a ride, the menu with three dots lays your heart rate and cadence over the graph, or zooms in on the steps around you.',
    picture: { kind: 'viewMenu' },
    needs: 'graphView',
    paragraphs: [
      { text: 'Heart Rate Overlay and Cadence Overlay draw both over your power, as you ride.' },
      { text: 'Zoomed Graph shows the minutes around you instead of the whole workout.' },
      {
        text: 'Minimal Mode leaves a small window with your numbers, beside whatever else you watch.',
      },
    ],
  },
  {
    id: 'know-cadence-alert',
    kind: 'know',
    title: 'Ormelo can tell you when you pedal too slowly',
    line: 'Set the cadence you want to stay above, and the ride screen warns you when you drop below it.',
    picture: { kind: 'cadenceAlert' },
    needs: 'ride',
    paragraphs: [
      {
        text: 'When the trainer holds your power, a slow cadence makes each turn harder, until the pedals seem to stick. Spinning up early avoids that.',
      },
      { text: 'You set the alert in the settings, under Ride, or during a ride with the bell at the top.' },
    ],
  },
  {
    id: 'know-keys',
    kind: 'know',
    title: 'You can ride without the mouse',
    line: 'A few keys do most of what you need from the saddle.',
    picture: {
      kind: 'profile',
      steps: [
        { kind: 'steady', seconds: 600, pct: 60 },
        { kind: 'steady', seconds: 600, pct: 88 },
        { kind: 'steady', seconds: 600, pct: 60 },
      ],
    },
    needs: 'ride',
    paragraphs: [],
    keys: [
      { where: 'On Today', rows: [{ keys: ['R'], does: 'Start today’s planned ride' }] },
      {
        where: 'During a ride',
        needs: 'ride',
        rows: [
          { keys: ['Space'], does: 'Pause, and go on' },
          { keys: ['↑', '↓'], does: 'Make it harder or easier' },
          { keys: ['→'], does: 'Skip to the next step' },
          { keys: ['←'], does: 'Go back' },
        ],
      },
    ],
  },
]
