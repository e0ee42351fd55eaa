import { orLog } from '#core/base/or-log.ts'
import { present } from '#core/base/present.ts'
import type { RideFlags } from '#core/devices/messages.ts'
import { createRide, type LiveRide } from './ride-controller.ts'
import { isTest } from './ride-facts.ts'
import { type PreparedRide, prepareRide, type RideRequest } from './ride-preparation.ts'
import type { RideServices } from './ride-services.ts'

/** Fails with a sentence for the rider when the workout can't be ridden. */
export async function startRide(services: RideServices, request: RideRequest): Promise<LiveRide> {
  const prepared = await prepareRide(services, request)
  const letGo = await takeHold(services, prepared)
  try {
    return createRide(services, prepared, letGo)
  } catch (error) {
    letGo()
    throw error
  }
}

/** Keeps the display on and the devices connected; answers what ends both. */
async function takeHold(
  { devices, keepAwake, log }: RideServices,
  { ride, settings }: PreparedRide,
): Promise<() => void> {
  const failure = '[ride] could not keep the computer awake'
  const awake = await orLog(keepAwake.acquire(), failure, log)
  devices.setRideActive(
    true,
    present<RideFlags>({
      stallRelease: !isTest(ride.workout),
      experiencedRider: settings.experiencedRider.get(),
    }),
  )
  let isHeld = true
  return () => {
    if (!isHeld) return
    isHeld = false
    devices.setRideActive(false)
    if (awake !== undefined) void orLog(keepAwake.release(awake), failure, log)
  }
}
