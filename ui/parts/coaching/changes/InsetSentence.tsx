import type { ReactNode } from 'react'
import { classes } from '../../../kit/classes.ts'
import { Icon, type IconName } from '../../../kit/Icon.tsx'
import styles from './Changes.module.css'

interface InsetSentenceProps {
  readonly children: ReactNode
  readonly icon?: IconName
  readonly actions?: ReactNode
  readonly error?: boolean
}

/** What happened to the ride of the card around it, announced when it appears. */
export function InsetSentence({ children, icon = 'check', actions, error = false }: InsetSentenceProps) {
  return (
    <div className={classes(styles.inset, error && styles.failed)}>
      <p role="status" className={styles.sentence}>
        <Icon name={icon} />
        <span>{children}</span>
      </p>
      {actions && <div className={styles.actions}>{actions}</div>}
    </div>
  )
}
