import { useRef, useState } from 'react'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { StageCard } from '../stage/StageCard.tsx'
import { StageLookProvider } from '../stage/stage-look.ts'
import { TrainerCheckStep } from './TrainerCheckStep.tsx'
import { TrainerIntro } from './TrainerIntro.tsx'
import styles from './TrainerSetupDialog.module.css'
import { TrainerStep } from './TrainerStep.tsx'

interface TrainerSetupDialogProps {
  /** The rider leaves without a trainer. */
  readonly onClose: () => void
  /** The trainer passed its check. */
  readonly onDone: () => void
}

type Step = 'intro' | 'trainer' | 'check'

/** The first run's steps of the trainer, for a ride that needs one. */
export function TrainerSetupDialog({ onClose, onDone }: TrainerSetupDialogProps) {
  const clock = useClock()
  const [startedAt] = useState(clock.now)
  const [{ step, move }, setNow] = useState<{ readonly step: Step; readonly move: number }>({
    step: 'intro',
    move: 0,
  })
  // an answer that arrives after its step was left must not move on
  const latestMove = useRef(move)
  const to = (next: Step) => () => {
    if (latestMove.current !== move) return
    latestMove.current = move + 1
    setNow({ step: next, move: latestMove.current })
  }
  return (
    <Dialog title="Set up your trainer" trackAs="trainer-steps" size="wide" bare onClose={onClose}>
      <div className={styles.frame}>
        <StageLookProvider value={{ look: 'stage', inDialog: true, moved: move > 0 }}>
          <StageCard>
            {step === 'intro' && (
              <TrainerIntro onBike={to('trainer')} onLater={onClose} laterLabel="Not now" />
            )}
            {step === 'trainer' && <TrainerStep key={move} next={to('check')} />}
            {step === 'check' && (
              <TrainerCheckStep
                key={move}
                next={onDone}
                go={(wanted) => to(wanted === 'check' ? 'check' : 'trainer')()}
                startedAt={startedAt}
              />
            )}
          </StageCard>
        </StageLookProvider>
      </div>
    </Dialog>
  )
}
