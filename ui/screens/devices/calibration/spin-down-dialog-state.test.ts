import { expect, it } from 'vitest'
import type { SpinDownProgress, SpinDownSession } from '#core/devices/records.ts'
import {
  initialSpinDownState,
  newsOfRun,
  type SpinDownDialogAction,
  type SpinDownDialogState,
  sessionOfRun,
  shownStep,
  spinDownDialogReducer,
} from './spin-down-dialog-state.ts'

const device = { id: 'trainer' }
const session = (progress: SpinDownProgress, more: Partial<SpinDownSession> = {}): SpinDownSession => ({
  deviceId: device.id,
  progress,
  ...more,
})

/** A dialog that is drawn after every change, as the page does it. */
function openDialog(first?: SpinDownSession) {
  let current = first
  let state: SpinDownDialogState = initialSpinDownState(device, first)
  const draw = () => {
    const news = newsOfRun(state, sessionOfRun(state, device, current))
    if (news) state = spinDownDialogReducer(state, news)
    return shownStep(state, sessionOfRun(state, device, current))
  }
  return {
    tell(next?: SpinDownSession) {
      current = next
      return draw()
    },
    act(action: SpinDownDialogAction) {
      state = spinDownDialogReducer(state, action)
      return draw()
    },
    start() {
      this.act({ type: 'start', baseline: current })
      return this.act({ type: 'started' })
    },
    state: () => state,
  }
}

it('takes the result of an earlier run or of another trainer for no result of this one', () => {
  const dialog = openDialog(session({ state: 'success' }))
  expect(dialog.start()).toEqual({ step: 'starting' })
  expect(dialog.tell(session({ state: 'requested' }, { deviceId: 'other' }))).toEqual({ step: 'starting' })
  expect(dialog.tell(session({ state: 'requested' }))).toEqual({ step: 'requested' })
  expect(dialog.tell(session({ state: 'success' }, { coastDownMs: 12_340 }))).toEqual({ step: 'success' })
  expect(dialog.state()).toMatchObject({ ended: { found: 'The trainer took 12.3 seconds to slow down.' } })
  // the service may forget the session, the rider keeps the result
  expect(dialog.tell()).toEqual({ step: 'success' })
})

it('tells of a run that vanishes, and starts again from there', () => {
  const dialog = openDialog(session({ state: 'stopPedaling' }))
  expect(dialog.tell()).toEqual({ step: 'error', error: 'The calibration stopped before it finished.' })
  expect(dialog.start()).toEqual({ step: 'starting' })
  expect(dialog.tell(session({ state: 'error', reason: 'Too cold.' }))).toEqual({
    step: 'error',
    error: 'Too cold.',
  })
})

it('goes on measuring when it could not be cancelled', () => {
  const dialog = openDialog(session({ state: 'requested' }))
  expect(dialog.act({ type: 'cancel' })).toEqual({ step: 'cancelling' })
  expect(dialog.act({ type: 'cancelFailed', error: 'No answer.' })).toEqual({
    step: 'requested',
    error: 'No answer.',
  })
})
