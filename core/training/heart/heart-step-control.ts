import { clamp, meanOfValues } from '../../base/statistics.ts'
import { confirmingRun, isConfirmed, isPlausibleHeartRate, isWithinJump } from './heart-rate-cleaning.ts'
import { defaultBpmPerWatt, type HeartStepSetup } from './heart-step-setup.ts'

/**
 * `floor` and `ceiling` control like `holding`: they say that the power has stood at its limit for minutes
 * while the heart rate stayed beyond the target.
 */
export type HeartControlPhase = 'settling' | 'holding' | 'floor' | 'ceiling' | 'noHeartRate'

/** Lives for one heart-rate step; every second gives a new one. */
export interface HeartControlState {
  readonly phase: HeartControlPhase
  readonly watts: number
  /** Seconds with a reading that are still to wait before control starts. */
  readonly settleLeft: number
  /** Seconds with a reading since the power was last looked at. */
  readonly sinceUpdate: number
  /** The error summed up in watts. */
  readonly integral: number
  /** The last accepted readings, oldest first. */
  readonly recent: readonly number[]
  /** Readings held back because they jumped. */
  readonly rejects: readonly number[]
  readonly silentFor: number
  /** Seconds for which the power stood at its limit against the error. */
  readonly pinnedFor: number
  readonly wattsLog: readonly number[]
  readonly bpmPerWatt: number
  readonly lastClean?: number
}

export interface HeartHoldStatus {
  readonly phase: HeartControlPhase
  readonly targetBpm: number
  readonly watts: number
  readonly floorWatts: number
  readonly ceilingWatts: number
}

const recentReadings = 15
const loggedSeconds = 180
const silentSeconds = 30
const readingsToReturn = 5
const settleAfterSilence = 60
const updateSeconds = 20
const deadBandBpm = 2
const proportionalGain = 0.3
const integralGain = 0.05
const integralLimit = 30
const stepLimitWatts = 5
const pinMarginBpm = 5
const pinnedSeconds = 180

export function startHeartControl(
  setup: HeartStepSetup,
  settleSeconds: number,
  bpmPerWatt: number = defaultBpmPerWatt,
): HeartControlState {
  return {
    phase: 'settling',
    watts: setup.startWatts,
    settleLeft: settleSeconds,
    sinceUpdate: 0,
    integral: 0,
    recent: [],
    rejects: [],
    silentFor: 0,
    pinnedFor: 0,
    wattsLog: [setup.startWatts],
    bpmPerWatt,
  }
}

/** One second of the ride: the power to ask for, to bring the heart rate to its target. */
export function heartControlStep(
  state: HeartControlState,
  setup: HeartStepSetup,
  reading: { readonly bpm?: number | undefined },
): HeartControlState {
  const { bpm, rejects } = acceptHeartReading(state, reading.bpm, state.silentFor + 1)
  const next = bpm === undefined ? silentSecond({ ...state, rejects }, setup) : heardSecond(state, setup, bpm)
  return { ...next, wattsLog: [...state.wattsLog, next.watts].slice(-loggedSeconds) }
}

/** Believes a reading that a heart could have reached, or one that agrees with those held back before it. */
function acceptHeartReading(
  state: Pick<HeartControlState, 'lastClean' | 'rejects'>,
  bpm: number | undefined,
  secondsSinceAccepted: number,
): { readonly bpm?: number; readonly rejects: readonly number[] } {
  if (!isPlausibleHeartRate(bpm)) return { rejects: state.rejects }
  if (state.lastClean === undefined || isWithinJump(bpm, state.lastClean, secondsSinceAccepted)) {
    return { bpm, rejects: [] }
  }
  const rejects = [...state.rejects, bpm].slice(-confirmingRun)
  return isConfirmed(rejects) ? { bpm, rejects: [] } : { rejects }
}

export function heartHoldStatus(state: HeartControlState, setup: HeartStepSetup): HeartHoldStatus {
  const { targetBpm, floorWatts, ceilingWatts } = setup
  return { phase: state.phase, targetBpm, watts: state.watts, floorWatts, ceilingWatts }
}

function meanLoggedWatts({ wattsLog, watts }: HeartControlState): number {
  if (wattsLog.length === 0) return watts
  return Math.round(meanOfValues(wattsLog))
}

/** Keeps the power for a while, then holds what it has been on average until the strap is back. */
function silentSecond(state: HeartControlState, setup: HeartStepSetup): HeartControlState {
  const silentFor = state.silentFor + 1
  if (state.phase === 'noHeartRate') return { ...state, silentFor, recent: [] }
  if (silentFor < silentSeconds) return { ...state, silentFor }
  return {
    ...state,
    phase: 'noHeartRate',
    watts: withinBand(meanLoggedWatts(state), setup),
    silentFor,
    recent: [],
    pinnedFor: 0,
  }
}

function heardSecond(before: HeartControlState, setup: HeartStepSetup, bpm: number): HeartControlState {
  const recent = [...before.recent, bpm].slice(-recentReadings)
  const state = { ...before, lastClean: bpm, rejects: [], silentFor: 0, recent }
  if (state.phase === 'noHeartRate') {
    if (recent.length < readingsToReturn) return state
    return {
      ...state,
      phase: 'settling',
      settleLeft: settleAfterSilence,
      sinceUpdate: 0,
      integral: 0,
      pinnedFor: 0,
    }
  }
  if (state.phase === 'settling') {
    const settleLeft = Math.max(0, state.settleLeft - 1)
    return settleLeft > 0
      ? { ...state, settleLeft }
      : { ...state, settleLeft, phase: 'holding', sinceUpdate: 0 }
  }
  return controlledSecond(state, setup)
}

function controlledSecond(state: HeartControlState, setup: HeartStepSetup): HeartControlState {
  const errorBpm = setup.targetBpm - meanOfValues(state.recent)
  const sinceUpdate = (state.sinceUpdate + 1) % updateSeconds
  const isDue = sinceUpdate === 0 && Math.abs(errorBpm) > deadBandBpm
  const { watts, integral } = isDue ? nudged(state, setup, errorBpm) : state
  const atFloor = watts <= setup.floorWatts
  const atCeiling = watts >= setup.ceilingWatts
  const isPinned = (atFloor && errorBpm < -pinMarginBpm) || (atCeiling && errorBpm > pinMarginBpm)
  const pinnedFor = isPinned ? state.pinnedFor + 1 : 0
  const limit = atFloor && errorBpm < 0 ? 'floor' : 'ceiling'
  return {
    ...state,
    phase: pinnedFor < pinnedSeconds ? 'holding' : limit,
    watts,
    integral,
    sinceUpdate,
    pinnedFor,
  }
}

function nudged(
  { watts: before, integral, bpmPerWatt }: HeartControlState,
  setup: HeartStepSetup,
  errorBpm: number,
): Pick<HeartControlState, 'watts' | 'integral'> {
  const errorWatts = errorBpm / bpmPerWatt
  const step = clamp(proportionalGain * errorWatts + integralGain * integral, -stepLimitWatts, stepLimitWatts)
  const watts = withinBand(before + Math.round(step), setup)
  // at its limit the power can't follow, and the error must not pile up behind it
  const isStuck = (watts <= setup.floorWatts && errorBpm < 0) || (watts >= setup.ceilingWatts && errorBpm > 0)
  return { watts, integral: isStuck ? integral : clamp(integral + errorWatts, -integralLimit, integralLimit) }
}

function withinBand(watts: number, { floorWatts, ceilingWatts }: HeartStepSetup): number {
  return clamp(watts, floorWatts, Math.max(floorWatts, ceilingWatts))
}
