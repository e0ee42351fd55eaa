/** What simulated sensors follow, so that all devices of one ride tell the same story. */
export interface SimPowerSource {
  readonly currentPowerWatts: number
  readonly currentCadenceRpm: number
}
