import type { AnimationEventHandler, ReactNode, Ref } from 'react'
import { classes } from './classes.ts'
import styles from './Screen.module.css'
import { ScreenTitle } from './ScreenTitle.tsx'

interface ScreenProps {
  /** The heading's id, which names the screen's region. */
  readonly titleId: string
  readonly title: ReactNode
  readonly titleRef?: Ref<HTMLHeadingElement>
  /** Above the title, such as the way back. */
  readonly kicker?: ReactNode
  /** Under the title, in a quieter tone. */
  readonly lead?: ReactNode
  /** Controls at the end of the title's row. */
  readonly actions?: ReactNode
  /** `text` for settings and reading: lines that stay short in a wide window. */
  readonly width?: 'text' | undefined
  readonly children: ReactNode
}

/** The frame of a routed screen: its main region with the title, and its parts below one another. */
export function Screen({ titleId, title, titleRef, kicker, lead, actions, width, children }: ScreenProps) {
  const heading = (
    <ScreenTitle id={titleId} ref={titleRef}>
      {title}
    </ScreenTitle>
  )
  return (
    <ScreenFrame titleId={titleId} width={width}>
      <ScreenHead kicker={kicker} heading={heading} lead={lead} actions={actions} />
      {children}
    </ScreenFrame>
  )
}

interface ScreenFrameProps extends Pick<ScreenProps, 'titleId' | 'width' | 'children'> {
  readonly className?: string | undefined
  readonly onAnimationStart?: AnimationEventHandler<HTMLElement>
}

/** The main region alone, for a screen that makes a head of its own. */
export function ScreenFrame({ titleId, width, className, onAnimationStart, children }: ScreenFrameProps) {
  return (
    <main
      className={classes(styles.screen, width && styles[width], className)}
      aria-labelledby={titleId}
      onAnimationStart={onAnimationStart}
    >
      {children}
    </main>
  )
}

interface ScreenHeadProps extends Pick<ScreenProps, 'kicker' | 'lead' | 'actions'> {
  /** The `ScreenTitle`, with what belongs to it. */
  readonly heading: ReactNode
}

export function ScreenHead({ kicker, heading, lead, actions }: ScreenHeadProps) {
  return (
    <header className={styles.header}>
      {kicker && <div className={styles.kicker}>{kicker}</div>}
      <div className={styles.words}>
        {heading}
        {lead && <p className={styles.lead}>{lead}</p>}
      </div>
      {actions && <div className={styles.actions}>{actions}</div>}
    </header>
  )
}
