import { type ReactNode, useEffect, useRef } from 'react'
import { Button } from './Button.tsx'
import styles from './DoneNotice.module.css'
import { Icon } from './Icon.tsx'

/** What an action did, with a way back where there is one. */
export interface Done {
  readonly words: ReactNode
  readonly undo?: () => void
}

/** Tells the rider what they have just done. It takes the focus, as what they pressed is often gone. */
export function DoneNotice(props: {
  readonly done: Done
  readonly undoing: boolean
  readonly error?: string | undefined
}) {
  const { done, undoing, error } = props
  const line = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new one takes the focus
  useEffect(() => line.current?.focus({ preventScroll: true }), [done])
  return (
    <div ref={line} className={styles.notice} role="status" tabIndex={-1}>
      <Icon name="check" />
      <p>
        {done.words}
        {error && ` ${error}`}
      </p>
      {done.undo && (
        <Button disabled={undoing} onClick={done.undo}>
          Undo
        </Button>
      )}
    </div>
  )
}
