import { type ReactNode, useRef } from 'react'
import { classes } from '../../../kit/classes.ts'
import { firstFocus } from '../../../kit/dialog/first-focus.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import styles from './StageWords.module.css'
import { useStageLook } from './stage-look.ts'

interface StageHeadingProps {
  readonly id?: string
  /** Larger on a classic page. */
  readonly big?: boolean
  /** Off where a field takes the focus. */
  readonly focus?: boolean
  readonly children: ReactNode
}

/** Each step begins at its top, with its heading read out. */
export function StageHeading({ id, big = false, focus = true, children }: StageHeadingProps) {
  const { look, inDialog = false } = useStageLook()
  const heading = useRef<HTMLHeadingElement>(null)
  useMountEffect(() => {
    if (!focus) return
    heading.current?.focus({ preventScroll: true })
    heading.current?.scrollIntoView({ block: 'nearest' })
  })
  return (
    <h1
      ref={heading}
      id={id}
      tabIndex={-1}
      className={classes(styles.heading, styles[look], big && styles.big)}
      {...firstFocus(focus && inDialog)}
    >
      {children}
    </h1>
  )
}

export function StageLead({ children }: { readonly children: ReactNode }) {
  return <p className={styles.lead}>{children}</p>
}

/** A quiet line that adds to what stands above it. */
export function StageFine({ children }: { readonly children: ReactNode }) {
  return <p className={styles.fine}>{children}</p>
}
