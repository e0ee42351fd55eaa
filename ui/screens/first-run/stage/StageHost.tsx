import { type ReactNode, useState } from 'react'
import { LogoRing } from './LogoRing.tsx'
import { Opening } from './Opening.tsx'
import { StageCard } from './StageCard.tsx'
import styles from './StageHost.module.css'
import { StageLookProvider } from './stage-look.ts'

interface StageHostProps {
  /** How far the rider has come, from 0 to 1. */
  readonly progress?: number
  readonly moved?: boolean
  /** The run begins: the name first, then the first step. */
  readonly opens?: boolean
  readonly notice?: ReactNode
  readonly children: ReactNode
}

/**
 * Fills the window, and stays while the steps on its card come and go. What changes with a step, such as the
 * tint beside it, follows in the style sheet from what the step's page carries.
 */
export function StageHost({ progress, moved = false, opens = false, notice, children }: StageHostProps) {
  // the card still rises when the name has gone
  const [stage, setStage] = useState<'opening' | 'rising' | 'still'>(() =>
    opens && !matchMedia('(prefers-reduced-motion: reduce)').matches ? 'opening' : 'still',
  )
  const opening = opens && stage === 'opening'
  return (
    <StageLookProvider value={{ look: 'stage', moved, opening, notice }}>
      <div className={styles.host} data-theme="dark" data-opening={opening || undefined}>
        <div className={styles.backdrop} />
        <div className={styles.mark}>
          <LogoRing />
        </div>
        <main
          className={styles.card}
          data-rising={(opens && stage !== 'still') || undefined}
          aria-label="Getting started"
        >
          <StageCard>
            {progress !== undefined && <StageProgress progress={progress} />}
            {children}
          </StageCard>
        </main>
        {opening && <Opening onSkip={() => setStage('still')} onOver={() => setStage('rising')} />}
      </div>
    </StageLookProvider>
  )
}

function StageProgress({ progress }: { readonly progress: number }) {
  const percent = Math.round(Math.min(1, Math.max(0, progress)) * 100)
  return (
    <div
      role="progressbar"
      className={styles.progress}
      aria-label="Getting started progress"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      aria-valuetext={`${percent}% of getting started`}
    >
      <span style={{ transform: `scaleX(${percent / 100})` }} />
    </div>
  )
}
