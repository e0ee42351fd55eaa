import type {
  ErgIntroEnding,
  ErgIntroPart,
  ErgIntroState,
} from '#core/contract/records/checkpoint-records.ts'

/** What happens to the introduction: a second ridden, a stop, a restart, or the rider has seen enough. */
export type ErgIntroEvent =
  | { readonly type: 'second'; readonly cadenceRpm?: number | undefined }
  | { readonly type: 'paused' }
  | { readonly type: 'resumed'; readonly afterSeconds: number }
  | { readonly type: 'skip' }

export const ergIntroStart: ErgIntroState = { part: 'hold', partSeconds: 0, ridingSeconds: 0 }

const introSeconds = 120
const variedCadenceRpm = 15
const longestPart = { hold: 60, pause: 30, resume: 30 } as const

type OpenPart = Exclude<ErgIntroPart, 'done'>

/**
 * Two minutes with a trainer that holds the power: it stays while the cadence varies, lets go when the rider
 * stops and comes back with the pedals. Stopping is left out where a stop does not pause the ride.
 */
export function nextErgIntro(
  state: ErgIntroState,
  event: ErgIntroEvent,
  pausesAlone: boolean,
): ErgIntroState {
  const { part } = state
  if (part === 'done') return state
  switch (event.type) {
    case 'skip':
      return { ...end(state, part, 'skipped'), part: 'done', partSeconds: 0, skipped: true }
    case 'paused':
      return part === 'pause' ? { ...end(state, part, 'paused'), part: 'resume', partSeconds: 0 } : state
    case 'resumed': {
      if (part !== 'resume') return state
      const waited = { ...state, partSeconds: event.afterSeconds }
      const ended = event.afterSeconds <= longestPart.resume ? 'resumed' : 'timed_out'
      return { ...end(waited, part, ended), part: 'done', partSeconds: 0 }
    }
    case 'second':
      return nextSecond(state, part, event.cadenceRpm, pausesAlone)
  }
}

function nextSecond(
  before: ErgIntroState,
  part: OpenPart,
  cadenceRpm: number | undefined,
  pausesAlone: boolean,
): ErgIntroState {
  const state: ErgIntroState = {
    ...before,
    partSeconds: before.partSeconds + 1,
    ridingSeconds: (before.ridingSeconds ?? 0) + 1,
    ...(part === 'hold' && cadenceRpm ? cadenceSpan(before, cadenceRpm) : {}),
  }
  if ((state.ridingSeconds ?? 0) >= introSeconds) {
    return { ...end(state, part, 'moved_on'), part: 'done', partSeconds: 0 }
  }
  const isVaried = part === 'hold' && (state.cadenceHigh ?? 0) - (state.cadenceLow ?? 0) >= variedCadenceRpm
  if (!isVaried && state.partSeconds < longestPart[part]) return state
  const next = part === 'hold' && pausesAlone ? 'pause' : 'done'
  return { ...end(state, part, isVaried ? 'cadence' : 'timed_out'), part: next, partSeconds: 0 }
}

function cadenceSpan({ cadenceLow, cadenceHigh }: ErgIntroState, rpm: number) {
  return { cadenceLow: Math.min(cadenceLow ?? rpm, rpm), cadenceHigh: Math.max(cadenceHigh ?? rpm, rpm) }
}

function end(state: ErgIntroState, part: OpenPart, ended: ErgIntroEnding): ErgIntroState {
  return { ...state, last: { part, ended, seconds: state.partSeconds } }
}
