import { Button } from '../../../kit/Button.tsx'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { DialogActions } from '../../../kit/dialog/DialogActions.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import styles from './IllDialog.module.css'

interface IllDialogProps {
  /** `doctor` once the rider has named a sign that needs one; `off` when the plan waits for them already. */
  readonly state: 'ask' | 'doctor' | 'off'
  /** The rider is better again. */
  readonly isOver?: boolean | undefined
  readonly pending?: 'yes' | 'no' | 'back' | undefined
  readonly error?: string | undefined
  /** Whether one of the signs applies. */
  readonly onAnswer: (redFlag: boolean) => void
  readonly onBack: () => void
  readonly onClose: () => void
}

const illnessRedFlags = [
  'A fever',
  'A cough or tightness in your chest',
  'Chest pain, or a heart rate that races at rest',
]

/** Asks a sick rider for the signs that need a doctor, before anything happens to the plan. */
export function IllDialog(props: IllDialogProps) {
  const { state, isOver = false, pending, error, onAnswer, onBack, onClose } = props
  const isAsking = state === 'ask'
  const busy = pending !== undefined
  return (
    <Dialog
      key={state}
      size="ask"
      title={isAsking ? 'Before anything else' : 'Rest'}
      trackAs={isAsking ? 'Before anything else' : 'Rest'}
      closeButton={isAsking}
      dismissible={!busy}
      onClose={onClose}
    >
      <div className={styles.words}>
        {isAsking ? (
          <>
            <p>{isOver ? 'Was' : 'Is'} it any of these?</p>
            <ul>
              {illnessRedFlags.map((flag) => (
                <li key={flag}>{flag}</li>
              ))}
            </ul>
          </>
        ) : (
          <p>{state === 'doctor' && 'See a doctor. '}No ride here until you say you’re back.</p>
        )}
        {error && <Notice tone="error">{error}</Notice>}
      </div>
      {isAsking ? (
        <DialogActions>
          <Button size="dialog" loading={pending === 'yes'} disabled={busy} onClick={() => onAnswer(true)}>
            Yes, one of those
          </Button>
          <Button size="dialog" loading={pending === 'no'} disabled={busy} onClick={() => onAnswer(false)}>
            No, none of those
          </Button>
        </DialogActions>
      ) : (
        <DialogActions>
          <Button size="dialog" disabled={busy} onClick={onClose}>
            Close
          </Button>
          <Button size="dialog" loading={pending === 'back'} disabled={busy} onClick={onBack}>
            I’m back
          </Button>
        </DialogActions>
      )}
    </Dialog>
  )
}
