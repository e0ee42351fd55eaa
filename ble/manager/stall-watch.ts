import type { StallRecord } from '#core/devices/records.ts'

/** One second of riding against a target. */
interface StallReading {
  readonly at: number
  readonly targetWatts: number
  readonly cadenceRpm?: number
  /** Over the last 3 seconds. */
  readonly powerWatts?: number
  readonly powerNowWatts?: number
}

export interface PowerOrder {
  readonly watts: number
  readonly rampSeconds: number
}

interface StallStep {
  readonly send?: PowerOrder
  /** `released`: the load was taken off, and the legs came back. `seen`: it would have been. */
  readonly stall?: 'seen' | 'released'
  readonly closed?: StallRecord
}

type Phase = 'watching' | 'noticed' | 'released' | 'rampingBack'

interface Episode extends StallRecord {
  readonly recovered: boolean
}

export const rampBackSeconds = 8
const ticks = { grace: 2, shift: 6, stall: 3, legsBack: 2, stopped: 2, noticed: 30 }
const legsBackRpm = 60
const slowRpm = 50
const recentStopMs = 10_000
const longestEpisodeMs = 60_000

export function releaseLoad(targetWatts: number): number {
  return Math.max(0, Math.round(targetWatts * 0.3))
}

/**
 * Watches for a rider who grinds to a halt against a target: a trainer in ERG pushes harder the slower the legs
 * turn. It takes the load off, waits for the legs and ramps the load back. Called once a second.
 */
export class StallWatch {
  #phase: Phase = 'watching'
  #episode: Episode | undefined
  #riderStopped = false
  #lastStopAt: number | undefined
  #previous: StallReading | undefined
  #beforePrevious: StallReading | undefined
  #graceTicks = 0
  #shiftTicks = 0
  #stallTicks = 0
  #stoppedTicks = 0
  #legsBackTicks = 0
  #phaseTicks = 0

  get phase(): Phase {
    return this.#phase
  }

  /** After a jump of the target slow legs mean nothing for a moment. */
  restartGrace(): void {
    this.#graceTicks = ticks.grace
    this.#stallTicks = 0
  }

  /** For a second without a trainer or without readings. */
  skip(): void {
    this.#previous = undefined
    this.#beforePrevious = undefined
    this.#graceTicks = 0
    this.#shiftTicks = 0
    this.#stallTicks = 0
    this.#stoppedTicks = 0
    this.#legsBackTicks = 0
  }

  /** Forgets all; an episode in which the rider recovered is told. */
  end(): StallRecord | undefined {
    const closed = this.#episode?.recovered ? recordOf(this.#episode) : undefined
    this.skip()
    this.#episode = undefined
    this.#lastStopAt = undefined
    this.#enter('watching')
    return closed
  }

  step(reading: StallReading, automatic: boolean): StallStep {
    const stalling = this.#isStalling(reading)
    const stopped = this.#hasStopped(reading)
    this.#legsBackTicks = (reading.cadenceRpm ?? 0) >= legsBackRpm ? this.#legsBackTicks + 1 : 0
    this.#beforePrevious = this.#previous
    this.#previous = reading
    const legsBack = this.#legsBackTicks >= ticks.legsBack
    switch (this.#phase) {
      case 'watching':
        return this.#watch(reading, stalling, automatic)
      case 'noticed':
        return this.#notice(reading, stopped, legsBack, automatic)
      case 'released':
        return this.#awaitLegs(reading, stopped, legsBack)
      case 'rampingBack':
        return this.#rampBack(reading, stalling)
    }
  }

  #watch(reading: StallReading, stalling: boolean, automatic: boolean): StallStep {
    const closed = this.#closeIfDone(reading)
    if (!stalling) return closed
    if (automatic) return { ...closed, ...this.#letGo(reading) }
    this.#enter('noticed')
    this.#riderStopped = this.#stoppedRecently(reading)
    return closed
  }

  #notice(reading: StallReading, stopped: boolean, legsBack: boolean, automatic: boolean): StallStep {
    if (automatic) return this.#letGo(reading)
    this.#phaseTicks += 1
    this.#riderStopped ||= stopped
    if (legsBack) {
      this.#enter('watching')
      return this.#riderStopped ? {} : { stall: 'seen' }
    }
    if (this.#phaseTicks >= ticks.noticed) this.#enter('watching')
    return {}
  }

  #awaitLegs(reading: StallReading, stopped: boolean, legsBack: boolean): StallStep {
    this.#riderStopped ||= stopped
    if (!legsBack) return {}
    this.#enter('rampingBack')
    const send = { watts: reading.targetWatts, rampSeconds: rampBackSeconds }
    if (!this.#episode || this.#episode.recovered) return { send }
    // a rider who stopped on purpose did not stall
    this.#episode = this.#riderStopped ? undefined : { ...this.#episode, recovered: true }
    return this.#episode ? { send, stall: 'released' } : { send }
  }

  #rampBack(reading: StallReading, stalling: boolean): StallStep {
    if (stalling) return this.#letGo(reading)
    this.#phaseTicks += 1
    if (this.#phaseTicks >= rampBackSeconds) this.#enter('watching')
    return this.#closeIfDone(reading)
  }

  #letGo(reading: StallReading): StallStep {
    const loadWatts = releaseLoad(reading.targetWatts)
    this.#episode = this.#episode
      ? { ...this.#episode, releases: this.#episode.releases + 1 }
      : { startedAt: reading.at, targetWatts: reading.targetWatts, loadWatts, releases: 1, recovered: false }
    this.#enter('released')
    this.#riderStopped = this.#stoppedRecently(reading)
    return { send: { watts: loadWatts, rampSeconds: 0 } }
  }

  #closeIfDone({ at, targetWatts, powerWatts }: StallReading): StallStep {
    const episode = this.#episode
    if (!episode?.recovered) return {}
    const backOnTargetMs = at - episode.startedAt
    const tolerance = Math.max(5, targetWatts * 0.05)
    const isBack = powerWatts !== undefined && Math.abs(powerWatts - targetWatts) <= tolerance
    if (!isBack && backOnTargetMs < longestEpisodeMs) return {}
    this.#episode = undefined
    return { closed: { ...recordOf(episode), ...(isBack ? { backOnTargetMs } : {}) } }
  }

  #isStalling(reading: StallReading): boolean {
    const { targetWatts: target, cadenceRpm: cadence, powerWatts: power } = reading
    const previous = this.#previous
    if (previous && target - previous.targetWatts > Math.max(15, previous.targetWatts * 0.1)) {
      this.restartGrace()
    }
    const drop = (previous?.cadenceRpm ?? 0) - (cadence ?? 0)
    if (cadence !== undefined && drop >= 20 && cadence >= 30) this.#shiftTicks = ticks.shift
    if (power !== undefined && power < 0.4 * target) this.#shiftTicks = 0
    const inGrace = this.#graceTicks > 0
    const isShifting = this.#shiftTicks > 0
    if (inGrace) this.#graceTicks -= 1
    if (isShifting) {
      this.#shiftTicks -= 1
      if (this.#shiftTicks === 0) this.#stallTicks = 0
    }
    const isSlow = cadence !== undefined && cadence < slowRpm && (power === undefined || power < 0.9 * target)
    this.#stallTicks = isSlow && !inGrace ? this.#stallTicks + 1 : 0
    const earlier = this.#beforePrevious?.powerWatts
    const isFalling = power === undefined || (earlier !== undefined && power < earlier)
    return this.#stallTicks >= ticks.stall && isFalling && !isShifting
  }

  /** Power that falls to nothing from one second to the next: legs that stopped, not legs that were beaten. */
  #hasStopped({ at, targetWatts, powerWatts, powerNowWatts = powerWatts }: StallReading): boolean {
    const before = this.#previous?.powerNowWatts ?? this.#previous?.powerWatts ?? 0
    const isStill = powerNowWatts !== undefined && powerNowWatts < 30
    const counts = isStill && (this.#stoppedTicks > 0 || before > 0.75 * targetWatts)
    this.#stoppedTicks = counts ? this.#stoppedTicks + 1 : 0
    const stopped = this.#stoppedTicks >= ticks.stopped
    if (stopped) this.#lastStopAt = at
    return stopped
  }

  #stoppedRecently({ at }: StallReading): boolean {
    return this.#lastStopAt !== undefined && at - this.#lastStopAt <= recentStopMs
  }

  #enter(phase: Phase): void {
    this.#phase = phase
    this.#phaseTicks = 0
    this.#legsBackTicks = 0
    this.#stallTicks = 0
  }
}

function recordOf({ startedAt, targetWatts, loadWatts, releases }: Episode): StallRecord {
  return { startedAt, targetWatts, loadWatts, releases }
}
