import { createEmitter, type Emitter } from '#core/base/emitter.ts'
import type { PageBridge } from '#core/contract/bridge.ts'

/** Which stores a change of each entity concerns, in the order in which they hear of it. */
const entitiesOf = {
  rides: ['ride', 'ride_export', 'plan_schedule', 'scheduled_workout', 'calendar_break'],
  activePlan: ['plan_schedule', 'scheduled_workout'],
  athlete: ['athlete'],
  weekAndPlan: [
    'week_slot',
    'rule_event',
    'plan_change',
    'standing_yes',
    'wellness_day',
    'athlete',
    'behaviour_estimate',
  ],
  goals: ['goal', 'anchor'],
  history: ['ride', 'anchor', 'athlete', 'goal', 'plan_schedule', 'rule_event'],
  nights: ['wellness_correction', 'wellness_day'],
  baseline: ['ride', 'anchor', 'wellness_day', 'athlete', 'rule_event'],
  workouts: ['workout'],
  /** Told by the page itself: from elsewhere they come with the rides. */
  plannedRides: [],
  /** Told by the page itself, for a ride whose samples came from the server: its power curve comes with them. */
  rideSamples: [],
} as const satisfies Readonly<Record<string, readonly string[]>>

type Subject = keyof typeof entitiesOf
/** Tells the page's stores what changed behind their backs. */
export type ChangeNotices = Readonly<Record<Subject, Emitter<void>>>

export function createChangeNotices(bridge: Pick<PageBridge, 'onSyncApplied'>): ChangeNotices {
  const subject = () => createEmitter<void>((error) => console.error('[page] a change was not taken', error))
  const notices: ChangeNotices = {
    rides: subject(),
    activePlan: subject(),
    athlete: subject(),
    weekAndPlan: subject(),
    goals: subject(),
    history: subject(),
    nights: subject(),
    baseline: subject(),
    workouts: subject(),
    plannedRides: subject(),
    rideSamples: subject(),
  }
  bridge.onSyncApplied((changed) => {
    for (const [name, entities] of Object.entries(entitiesOf)) {
      if (entities.some((entity) => changed.includes(entity))) notices[name as Subject].emit()
    }
  })
  return notices
}
