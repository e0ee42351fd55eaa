import { type ReactNode, useEffect, useRef, useState } from 'react'
import { classes } from './classes.ts'
import { useClock } from './hooks/use-clock.tsx'
import styles from './Reveal.module.css'

interface RevealProps {
  readonly open: boolean
  readonly id?: string
  readonly className?: string | undefined
  readonly children: ReactNode
}

/** The details under a switch, which open and close with it. Closed, they are not there at all. */
export function Reveal({ open, id, className, children }: RevealProps) {
  const box = useRef<HTMLDivElement>(null)
  const clock = useClock()
  const [shown, setShown] = useState({ open, arrived: true })
  if (shown.open !== open) setShown({ open, arrived: false })
  const isMoving = !shown.arrived

  useEffect(() => {
    if (!isMoving || !box.current) return
    const seconds = Number.parseFloat(getComputedStyle(box.current).transitionDuration)
    return clock.scheduler.after(seconds > 0 ? seconds * 1000 : 0, () => setShown({ open, arrived: true }))
  }, [isMoving, open, clock])

  return (
    <div
      ref={box}
      id={id}
      className={styles.box}
      data-open={open || undefined}
      data-moving={isMoving || undefined}
    >
      <div className={styles.clip} inert={!open}>
        {(open || isMoving) && <div className={classes(styles.content, className)}>{children}</div>}
      </div>
    </div>
  )
}
