import type { ReactNode } from 'react'
import { Button } from './Button.tsx'
import { classes } from './classes.ts'
import styles from './Notice.module.css'

type NoticeTone = 'info' | 'success' | 'warning' | 'error'

const glyphs: Readonly<Record<NoticeTone, string>> = { info: 'i', success: '✓', warning: '!', error: '✕' }

interface NoticeProps {
  readonly id?: string
  readonly tone?: NoticeTone
  readonly title?: ReactNode
  readonly children?: ReactNode
  /** A control after the text. */
  readonly action?: ReactNode
  /** Offers another try. */
  readonly onRetry?: (() => void) | undefined
  readonly onDismiss?: (() => void) | undefined
  /** Announced as soon as it appears. */
  readonly live?: boolean
}

export function Notice(props: NoticeProps) {
  const { id, tone = 'info', title, children, action, onRetry, onDismiss, live = true } = props
  return (
    <div
      id={id}
      className={classes(styles.notice, styles[tone])}
      role={live ? (tone === 'error' ? 'alert' : 'status') : undefined}
    >
      <div className={styles.body}>
        <span className={styles.glyph} aria-hidden="true">
          {glyphs[tone]}
        </span>
        <div className={styles.words}>
          {title && <strong className={styles.title}>{title}</strong>}
          {children && <div>{children}</div>}
        </div>
      </div>
      {(action || onRetry || onDismiss) && (
        <div className={styles.actions}>
          {action}
          {onRetry && <Button onClick={() => onRetry()}>Try again</Button>}
          {onDismiss && (
            <Button variant="ghost" aria-label="Dismiss message" onClick={onDismiss}>
              Dismiss
            </Button>
          )}
        </div>
      )}
    </div>
  )
}
