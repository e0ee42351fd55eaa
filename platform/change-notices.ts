import { createEmitter } from '#core/base/emitter.ts'
import type { PageBridge } from '#core/contract/bridge.ts'
import type { SyncEntity } from '#core/contract/records/sync-records.ts'

/** What the page's stores hear of, in the order in which they do. */
const newNotices = () => {
  const subject = () => createEmitter<void>((error) => console.error('[page] a change was not taken', error))
  return {
    rides: subject(),
    activePlan: subject(),
    athlete: subject(),
    weekAndPlan: subject(),
    goals: subject(),
    history: subject(),
    nights: subject(),
    baseline: subject(),
    workouts: subject(),
    /** Told by the page itself: from elsewhere they come with the rides. */
    plannedRides: subject(),
    /** Told by the page itself, for a ride whose samples came from the server: its power curve comes with them. */
    rideSamples: subject(),
  }
}

/** Tells the page's stores what changed behind their backs. */
export type ChangeNotices = Readonly<ReturnType<typeof newNotices>>
type Subject = keyof ChangeNotices

/** What a change of each entity concerns. */
const subjectsOf: { readonly [Entity in SyncEntity]: readonly Subject[] } = {
  ride: ['rides', 'history', 'baseline'],
  ride_export: ['rides'],
  workout: ['workouts'],
  plan_schedule: ['rides', 'activePlan', 'history'],
  scheduled_workout: ['rides', 'activePlan'],
  calendar_break: ['rides'],
  plan_change: ['weekAndPlan'],
  standing_yes: ['weekAndPlan'],
  week_slot: ['weekAndPlan'],
  rule_event: ['weekAndPlan', 'history', 'baseline'],
  behaviour_estimate: ['weekAndPlan'],
  athlete: ['athlete', 'weekAndPlan', 'history', 'baseline'],
  goal: ['goals', 'history'],
  anchor: ['goals', 'history', 'baseline'],
  wellness_day: ['weekAndPlan', 'nights', 'baseline'],
  wellness_correction: ['nights', 'baseline'],
  // asked for by each ride
  model_fit: [],
}

export function createChangeNotices(bridge: Pick<PageBridge, 'onSyncApplied'>): ChangeNotices {
  const notices = newNotices()
  bridge.onSyncApplied((changed) => {
    const concerned = Object.entries(subjectsOf).flatMap(([entity, subjects]) =>
      changed.includes(entity) ? subjects : [],
    )
    for (const [name, notice] of Object.entries(notices)) {
      if (concerned.includes(name as Subject)) notice.emit()
    }
  })
  return notices
}
