/** How many seconds before a change the trainer gets the new power. */
export interface ErgLead {
  readonly up: number
  readonly down: number
}

/**
 * How long to wait, within one second from now, before the next step's power goes out: 0 when it is due,
 * nothing when its time comes later. A free step before the change counts as no power.
 */
export function waitForNextPower(
  {
    secondsLeft,
    watts = 0,
    nextWatts,
  }: { secondsLeft: number; watts?: number | undefined; nextWatts: number },
  lead: ErgLead,
): number | undefined {
  const leadSeconds = nextWatts > watts ? lead.up : lead.down
  const waitMs = (secondsLeft - leadSeconds) * 1000
  return waitMs < 1000 ? Math.max(0, waitMs) : undefined
}
