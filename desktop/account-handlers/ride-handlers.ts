import { parseFlag, requireText } from '#account/input-checks.ts'
import { parseName } from '#account/library/workout-name.ts'
import { parseCheckpoint, parseCheckpointUpdate } from '#account/rides/checkpoint-check.ts'
import type { HeartModelService } from '#account/rides/heart-model-service.ts'
import { parseRide } from '#account/rides/ride-check.ts'
import { parseCurveRange, parseRideQuery } from '#account/rides/ride-query.ts'
import type { RideStore } from '#account/rides/ride-store.ts'
import type { RidesService } from '#account/rides/rides-service.ts'
import type { AccountSync } from '#account/sync/account-sync.ts'
import type { ServerCalls } from '#account/sync/server-calls.ts'
import type { RideCalls } from '#core/contract/account-calls.ts'
import { ActivityBatch } from '#core/contract/records/activity-records.ts'
import { RideResponse, RideStart } from '#core/contract/records/ride-records.ts'
import { type Handlers, parseWith } from './handlers.ts'

export interface RideHandlerOptions {
  readonly rides: RideStore
  readonly ridesService: RidesService
  readonly heartModel: HeartModelService
  readonly server: ServerCalls
  readonly sync: Pick<AccountSync, 'openedRide'>
}

export function rideHandlers({
  rides,
  ridesService: service,
  heartModel,
  server,
  sync,
}: RideHandlerOptions): Handlers<RideCalls> {
  const rideId = (id: unknown) => requireText(id, 'ride id')
  return {
    'rides:list': (query) => rides.list(parseRideQuery(query)),
    'rides:get': async (id) => {
      const ride = await rides.get(rideId(id))
      if (ride && ride.samples.length > 0) await sync.openedRide(ride.id)
      return ride
    },
    'rides:samples': (id) => service.samples(rideId(id)),
    'rides:save': async (value) => {
      const ride = parseRide(value)
      await service.save(ride)
      heartModel.afterRides([ride.id], { own: true })
    },
    'rides:started': (start) => server.rideStarted(parseWith(RideStart, start, 'Invalid ride start')),
    'rides:delete': (id) => service.delete(rideId(id)),
    'rides:rename': (id, name) => service.rename(rideId(id), parseName(name)),
    'rides:setResponse': (id, response) =>
      service.setResponse(rideId(id), parseWith(RideResponse, response, 'Invalid answer')),
    'rides:setSpikesRestored': (id, restored) =>
      service.setSpikesRestored(rideId(id), parseFlag(restored, 'choice')),
    'rides:bestCurve': (range) => rides.bestCurve(parseCurveRange(range)),
    'rides:history': () => rides.history(),
    'rides:efforts': () => rides.efforts(),
    'rides:latestTrainerMode': () => rides.latestTrainerMode(),
    'rides:heartTests': () => rides.heartTests(),
    'rides:loadCheckpoint': () => rides.loadCheckpoint(),
    'rides:saveCheckpoint': (checkpoint) => rides.saveCheckpoint(parseCheckpoint(checkpoint)),
    'rides:appendCheckpoint': (addition) => rides.appendCheckpoint(parseCheckpointUpdate(addition)),
    'rides:clearCheckpoint': () => rides.clearCheckpoint(),
    'activity:record': (batch) => server.recordActivity(parseWith(ActivityBatch, batch, 'Invalid events')),
  }
}
