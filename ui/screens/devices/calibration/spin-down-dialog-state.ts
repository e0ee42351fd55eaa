import type { PairedDevice, SpinDownProgress, SpinDownSession } from '#core/devices/records.ts'
import { countNoun } from '#core/words/numbers.ts'

/** The session as it was when the rider pressed Start. Each step comes as a new one, so another is a new run. */
type Baseline = { readonly baseline: SpinDownSession | undefined }

type SpinDownOutcome =
  | { readonly state: 'success'; readonly found?: string }
  | { readonly state: 'error'; readonly reason: string }

export type SpinDownDialogState =
  | { readonly phase: 'idle'; readonly error?: string }
  | ({ readonly phase: 'starting' } & Baseline)
  | ({
      readonly phase: 'running'
      /** The service has told of this run. */
      readonly seen: boolean
      readonly ended?: SpinDownOutcome
      readonly cancelError?: string
    } & Baseline)
  | ({ readonly phase: 'cancelling' } & Baseline)

export type SpinDownDialogAction =
  | { readonly type: 'start'; readonly baseline: SpinDownSession | undefined }
  | { readonly type: 'startFailed'; readonly error: string }
  | { readonly type: 'started' }
  | { readonly type: 'seen' }
  | { readonly type: 'ended'; readonly outcome: SpinDownOutcome }
  | { readonly type: 'cancel' }
  | { readonly type: 'cancelFailed'; readonly error: string }

export type SpinDownStep = 'intro' | 'starting' | 'cancelling' | SpinDownProgress['state']

const stopped = 'The calibration stopped before it finished.'

/** Follows a spin-down that is already under way, such as one that the rider closed the dialog over. */
export function initialSpinDownState(
  device: Pick<PairedDevice, 'id'>,
  session: SpinDownSession | undefined,
): SpinDownDialogState {
  const isMeasuring = session?.deviceId === device.id && isMeasuringStep(session.progress.state)
  return isMeasuring ? { phase: 'running', baseline: undefined, seen: true } : { phase: 'idle' }
}

export function spinDownDialogReducer(
  state: SpinDownDialogState,
  action: SpinDownDialogAction,
): SpinDownDialogState {
  switch (action.type) {
    case 'start':
      return { phase: 'starting', baseline: action.baseline }
    case 'startFailed':
      return { phase: 'idle', error: action.error }
    case 'started':
      return state.phase === 'starting' ? { phase: 'running', baseline: state.baseline, seen: false } : state
    case 'seen':
      return state.phase === 'running' ? { ...state, seen: true } : state
    case 'ended':
      return state.phase === 'running' && !state.ended
        ? { ...state, seen: true, ended: action.outcome }
        : state
    case 'cancel':
      return state.phase === 'running' ? { phase: 'cancelling', baseline: state.baseline } : state
    case 'cancelFailed':
      return state.phase === 'cancelling'
        ? { phase: 'running', baseline: state.baseline, seen: true, cancelError: action.error }
        : state
  }
}

/** The service's session, if it belongs to the run that this dialog follows. */
export function sessionOfRun(
  state: SpinDownDialogState,
  device: Pick<PairedDevice, 'id'>,
  session: SpinDownSession | undefined,
): SpinDownSession | undefined {
  const isOfRun = state.phase === 'running' && session !== state.baseline && session?.deviceId === device.id
  return isOfRun ? session : undefined
}

/** What the service's session tells the dialog that it does not know yet. */
export function newsOfRun(
  state: SpinDownDialogState,
  session: SpinDownSession | undefined,
): SpinDownDialogAction | undefined {
  if (state.phase !== 'running' || state.ended || !session) return undefined
  const { progress, coastDownMs } = session
  if (progress.state === 'error') return { type: 'ended', outcome: progress }
  if (progress.state === 'success') {
    const found = coastDownMs === undefined ? {} : { found: coastDownWords(coastDownMs) }
    return { type: 'ended', outcome: { state: 'success', ...found } }
  }
  return state.seen ? undefined : { type: 'seen' }
}

export function shownStep(
  state: SpinDownDialogState,
  session: SpinDownSession | undefined,
): { readonly step: SpinDownStep; readonly error?: string } {
  if (state.phase === 'idle') return { step: 'intro', ...(state.error ? { error: state.error } : {}) }
  if (state.phase !== 'running') return { step: state.phase }
  const shown = runningStep(state, session)
  return state.cancelError ? { ...shown, error: state.cancelError } : shown
}

export function isMeasuringStep(step: SpinDownStep): boolean {
  return step === 'requested' || step === 'stopPedaling'
}

/** `The trainer took 12.3 seconds to slow down.` */
function coastDownWords(ms: number): string {
  const seconds = Math.round(ms / 100) / 10
  return `The trainer took ${countNoun(seconds, 'second', 'seconds')} to slow down.`
}

function runningStep(
  { seen, ended }: Extract<SpinDownDialogState, { readonly phase: 'running' }>,
  session: SpinDownSession | undefined,
): { readonly step: SpinDownStep; readonly error?: string } {
  const progress = ended ?? session?.progress
  if (!progress) return seen ? { step: 'error', error: stopped } : { step: 'starting' }
  return { step: progress.state, ...(progress.state === 'error' ? { error: progress.reason } : {}) }
}
