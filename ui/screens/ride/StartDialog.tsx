import { lazy, Suspense } from 'react'
import { formatOnDay } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import { workoutTitle } from '#core/training/workouts/workout-title.ts'
import { unbrokenDuration } from '#core/words/durations.ts'
import type { NewRide } from '#platform/ride/ride-preparation.ts'
import { Button } from '../../kit/Button.tsx'
import { ConfirmDialog } from '../../kit/dialog/ConfirmDialog.tsx'
import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../kit/dialog/DialogActions.tsx'
import { type InterceptRide, RideInterceptDialog } from './intercept/RideInterceptDialog.tsx'
import type { HostState, RideHostOperations } from './ride-host.ts'

// most rides have their trainer
const TrainerSetupDialog = lazy(async () => ({
  default: (await import('../first-run/index.ts')).TrainerSetupDialog,
}))

interface StartDialogProps {
  readonly host: RideHostOperations
  readonly state: HostState
  readonly onOpenDevices: () => void
}

/** What has to be answered before a ride begins. */
export function StartDialog({ host, state, onOpenDevices }: StartDialogProps) {
  switch (state.at) {
    case 'leftRide': {
      const { workout, samples, savedAt } = state.checkpoint
      return (
        <ConfirmDialog
          title="Go on with your ride?"
          trackAs="Go on with your ride?"
          description={
            <>
              <i>{workout.name}</i> stopped {formatOnDay(localDateOf(savedAt))} after{' '}
              {unbrokenDuration(samples.length)}. Everything up to there is kept.
            </>
          }
          dismissible={false}
          secondary={{ label: 'Save it as it is', onClick: host.saveLeftRide }}
          primary={{ label: 'Resume', onClick: host.resumeLeftRide }}
          focusPrimary
        />
      )
    }
    case 'noTrainer':
      if (state.look === 'stage') {
        return (
          <Suspense>
            <TrainerSetupDialog onClose={host.leave} onDone={host.startWithTrainer} />
          </Suspense>
        )
      }
      return (
        <ConfirmDialog
          title="Connect your trainer first"
          trackAs="Connect your trainer first"
          description="Ormelo needs a trainer or a power meter to ride with you."
          dismissible={false}
          secondary={{ label: 'Cancel', onClick: host.leave }}
          primary={{ label: 'Go to Devices', onClick: onOpenDevices }}
        />
      )
    case 'choice':
      return (
        <RideInterceptDialog
          {...state.choice.words}
          {...state.answer}
          suggested={interceptRide(state.choice.suggested)}
          tapped={interceptRide(state.choice.tapped)}
          onRide={host.choose}
          onCancel={host.leave}
        />
      )
    case 'failed':
      return (
        <Dialog
          size="ask"
          title="Couldn’t start the ride"
          trackAs="Couldn't start the ride"
          description={state.message}
          closeButton={false}
          onClose={host.leave}
        >
          <DialogActions>
            <Button size="dialog" variant="primary" onClick={host.leave}>
              Close
            </Button>
          </DialogActions>
        </Dialog>
      )
    default:
      return null
  }
}

function interceptRide({ workout }: NewRide): InterceptRide {
  const { name, steps } = workout
  const line = workoutTitle(workout)?.full
  return { name, steps, ...(line ? { line } : {}) }
}
