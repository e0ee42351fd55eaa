interface NamedRide {
  readonly workoutName?: string
}

interface EndedRide {
  readonly endedEarly?: boolean
  readonly test?: { readonly result?: unknown }
}

export function rideTitle(ride: NamedRide): string {
  return ride.workoutName ?? 'Free ride'
}

/** Ended before its workout was over. A test that gave its result did all it was for. */
export function isCutShort(ride: EndedRide): boolean {
  return ride.endedEarly === true && ride.test?.result === undefined
}
