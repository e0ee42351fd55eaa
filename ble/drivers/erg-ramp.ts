import type { Cancel, Scheduler } from '#core/base/scheduler.ts'

export interface ErgRamp {
  readonly target: number
  readonly cancel: Cancel
}

interface ErgRampOptions {
  readonly scheduler: Scheduler
  readonly from: number
  readonly target: number
  readonly seconds: number
  /** The last step carries exactly the target and ends the ramp. */
  readonly step: (watts: number, isLast: boolean) => void
}

/** A straight line of power, about one step a second. */
export function startErgRamp({ scheduler, from, target, seconds, step }: ErgRampOptions): ErgRamp {
  const steps = Math.max(1, Math.round(seconds))
  let taken = 0
  const cancel = scheduler.every((seconds * 1000) / steps, () => {
    taken += 1
    const isLast = taken >= steps
    if (isLast) cancel()
    step(isLast ? target : Math.round(from + ((target - from) * taken) / steps), isLast)
  })
  return { target, cancel }
}
