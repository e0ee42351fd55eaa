import type { EntityId } from '#core/base/ids.ts'
import { type ApiClient, ApiError } from '#core/contract/client/api-client.ts'
import type { ActivityBatch } from '#core/contract/records/activity-records.ts'
import {
  type DescribedWorkout,
  describeLimitReached,
} from '#core/contract/records/described-workout-records.ts'
import type { RideStart } from '#core/contract/records/ride-records.ts'

/** What an account tells the server and asks of it, apart from its sync. */
export interface ServerCalls {
  /** Never fails: the ride goes on whoever knows of it. */
  rideStarted(start: RideStart): Promise<void>
  recordActivity(batch: ActivityBatch): Promise<void>
  describeWorkout(text: string): Promise<DescribedWorkout>
}

export function createServerCalls(api: ApiClient, installId?: EntityId): ServerCalls {
  return {
    async rideStarted(start) {
      // a device account has nobody on the server to tell it of
      if (installId) return
      await api['rides.started']({ body: start }).catch(() => undefined)
    },
    async recordActivity(batch) {
      if (installId) await api['activity.installEvents']({ body: { ...batch, installId } })
      else await api['activity.events']({ body: batch })
    },
    async describeWorkout(text) {
      try {
        return await api['workouts.describe']({ body: { text } })
      } catch (error) {
        if (error instanceof ApiError && error.status === 429) throw new Error(describeLimitReached)
        throw error
      }
    },
  }
}
