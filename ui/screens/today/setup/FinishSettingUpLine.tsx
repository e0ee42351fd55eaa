import { X } from 'lucide-react'
import { Button } from '../../../kit/Button.tsx'
import { IconButton } from '../../../kit/IconButton.tsx'
import styles from './FinishSettingUpLine.module.css'
import type { Setup } from './use-setup.ts'

/** What the rider left open when they started, and the way back to it. */
export function FinishSettingUpLine({ setup }: { readonly setup: Setup }) {
  const { phrases, action, onAction, onPickOwn, onHide } = setup
  return (
    <section aria-label="Finish setting up" className={styles.line}>
      <p>
        Finish setting up: <b>{phrases.join(', ')}</b>
      </p>
      <div className={styles.actions}>
        {onAction && (
          <Button data-track="setup" onClick={onAction}>
            {action}
          </Button>
        )}
        {onPickOwn && (
          <Button variant="ghost" data-track="pick-own" onClick={onPickOwn}>
            I pick my own rides
          </Button>
        )}
      </div>
      <IconButton
        label="Close Finish setting up"
        size="sm"
        variant="ghost"
        className={styles.close}
        onClick={onHide}
      >
        <X aria-hidden="true" />
      </IconButton>
    </section>
  )
}
