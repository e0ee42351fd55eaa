interface Sport {
  readonly sport?: unknown
  readonly subSport?: unknown
}

/** Smart bikes and gyms write indoor rides as time on fitness equipment. */
export function isCycling({ sport, subSport }: Sport): boolean {
  return sport === 'cycling' || sport === 'eBiking' || subSport === 'indoorCycling'
}

/** Files that name no sport, or none in particular, may well hold a ride. */
export function mayBeCycling(ride: Sport): boolean {
  return ride.sport === undefined || ride.sport === 'generic' || isCycling(ride)
}
