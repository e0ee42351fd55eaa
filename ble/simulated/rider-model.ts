import type { RevolutionData } from '../gatt/cycling-power.ts'
import { RandomDrift } from './random-drift.ts'
import { RevolutionClock } from './revolution-clock.ts'

interface RiderModelOptions {
  /** How fast the trainer brings the power to its target; 0 jumps. */
  readonly ergTimeConstantSeconds: number
  /** How fast the rider's legs follow the cadence they are set to; 0 jumps. */
  readonly cadenceRampRpmPerSecond: number
  readonly cadenceJitterRpm: number
  readonly powerJitterPercent: number
  /** What the rider's legs can push; nothing for legs without a limit. */
  readonly riderMaxTorqueNm?: number
  readonly random: () => number
}

export type TrainerLoad =
  | { readonly mode: 'free' }
  | { readonly mode: 'erg'; readonly watts: number }
  | { readonly mode: 'resistance'; readonly level: number }

const freeWatts = 150
const startCadenceRpm = 90
/** Below this cadence a trainer cannot hold its target power. */
const fullPowerCadenceRpm = 40
const stallRpmPerSecond = 15

/** A rider who pedals against the trainer's load. */
export class RiderModel {
  /** What the rider wants to pedal. */
  cadenceRpm = startCadenceRpm
  readonly #options: RiderModelOptions
  readonly #crank = new RevolutionClock({ ticksPerSecond: 1024, revolutionModulus: 65_536 })
  readonly #cadenceDrift: RandomDrift
  readonly #powerDrift: RandomDrift
  #aimedRpm = startCadenceRpm
  #cranksRpm = startCadenceRpm
  #watts = freeWatts

  constructor(options: RiderModelOptions) {
    this.#options = options
    this.#cadenceDrift = new RandomDrift(options.cadenceJitterRpm, options.random)
    this.#powerDrift = new RandomDrift(options.powerJitterPercent / 100, options.random)
  }

  get currentCadenceRpm(): number {
    return this.#cranksRpm
  }

  get currentPowerWatts(): number {
    return this.#watts * (1 + this.#powerDrift.offset)
  }

  get speedKph(): number {
    return this.#cranksRpm <= 0 ? 0 : 10 + this.#watts / 12
  }

  get crank(): RevolutionData {
    return this.#crank.data
  }

  /** The rider sits up: whoever connects next finds an easy spin. */
  rest(): void {
    this.#watts = freeWatts
  }

  /** A step of 0 seconds takes up a new load where nothing needs time. */
  step(seconds: number, load: TrainerLoad): void {
    this.#aimedRpm = this.#nextAimedRpm(seconds, load)
    if (this.#aimedRpm <= 0) {
      this.#cadenceDrift.reset()
      this.#cranksRpm = this.#aimedRpm
    } else {
      this.#cranksRpm = Math.max(0, this.#aimedRpm + this.#cadenceDrift.step(seconds))
    }
    this.#crank.advance(seconds, this.#cranksRpm / 60)
    this.#watts = this.#nextWatts(seconds, load)
    if (this.#watts > 0) this.#powerDrift.step(seconds)
    else this.#powerDrift.reset()
  }

  #nextAimedRpm(seconds: number, load: TrainerLoad): number {
    if (this.#isOverpowered(load)) return Math.max(0, this.#aimedRpm - stallRpmPerSecond * seconds)
    const wanted = Math.max(0, this.cadenceRpm)
    const ramp = this.#options.cadenceRampRpmPerSecond
    if (ramp <= 0) return wanted
    const change = Math.min(Math.abs(wanted - this.#aimedRpm), ramp * seconds)
    return this.#aimedRpm + Math.sign(wanted - this.#aimedRpm) * change
  }

  #nextWatts(seconds: number, load: TrainerLoad): number {
    const cadence = this.#cranksRpm
    if (cadence <= 0) return 0
    switch (load.mode) {
      case 'free':
        return (freeWatts * cadence) / 90
      case 'resistance':
        return 0.1 * load.level * cadence
      case 'erg': {
        const goal = heldWatts(load.watts, cadence)
        const timeConstant = this.#options.ergTimeConstantSeconds
        if (timeConstant <= 0) return goal
        return this.#watts + (goal - this.#watts) * (1 - Math.exp(-seconds / timeConstant))
      }
    }
  }

  #isOverpowered(load: TrainerLoad): boolean {
    const limit = this.#options.riderMaxTorqueNm
    if (limit === undefined || load.mode !== 'erg' || this.cadenceRpm <= 0) return false
    const rpm = Math.max(1, this.#aimedRpm)
    const radiansPerSecond = (rpm * 2 * Math.PI) / 60
    return heldWatts(load.watts, rpm) / radiansPerSecond > limit
  }
}

function heldWatts(target: number, cadenceRpm: number): number {
  return (target * Math.min(cadenceRpm, fullPowerCadenceRpm)) / fullPowerCadenceRpm
}
