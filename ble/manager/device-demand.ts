/**
 * Whether the devices are wanted: during a ride, and while the rider looks at them. `device-needs.ts` keeps it; all
 * others only read it.
 */
export class DeviceDemand {
  isRiding = false
  isOpen = false
  isReleased = false
  isAsleep = false

  get areWanted(): boolean {
    return this.isRiding || this.isOpen
  }

  /** Let go of, or asleep: nothing is tried again. */
  get isHeldOff(): boolean {
    return this.isReleased || this.isAsleep
  }
}
