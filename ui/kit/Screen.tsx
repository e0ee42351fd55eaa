import type { ReactNode, Ref } from 'react'
import { classes } from './classes.ts'
import styles from './Screen.module.css'
import { ScreenTitle } from './ScreenTitle.tsx'

export interface ScreenProps {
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
  /** `text` for settings and reading, `page` for cards and lists, `full` for calendars and tables. */
  readonly width?: 'text' | 'page' | 'full'
  readonly children: ReactNode
}

/** The frame of a routed screen: its main region with the title, and its parts below one another. */
export function Screen({
  titleId,
  title,
  titleRef,
  kicker,
  lead,
  actions,
  width = 'page',
  children,
}: ScreenProps) {
  return (
    <main className={classes(styles.screen, styles[width])} aria-labelledby={titleId}>
      <header className={styles.header}>
        <div className={styles.words}>
          {kicker && <div className={styles.kicker}>{kicker}</div>}
          <ScreenTitle id={titleId} ref={titleRef}>
            {title}
          </ScreenTitle>
          {lead && <p className={styles.lead}>{lead}</p>}
        </div>
        {actions && <div className={styles.actions}>{actions}</div>}
      </header>
      {children}
    </main>
  )
}
