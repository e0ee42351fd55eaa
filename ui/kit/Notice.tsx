import type { ReactNode } from 'react'
import { Button } from './Button.tsx'
import { classes } from './classes.ts'
import styles from './Notice.module.css'

export type NoticeTone = 'info' | 'success' | 'warning' | 'error'

const glyphs: Readonly<Record<NoticeTone, string>> = { info: 'i', success: '✓', warning: '!', error: '✕' }

export interface NoticeProps {
  readonly id?: string
  readonly tone?: NoticeTone
  readonly title?: ReactNode
  readonly children?: ReactNode
  /** A control after the text, such as "Try again". */
  readonly action?: ReactNode
  readonly onDismiss?: () => void
  /** Announced as soon as it appears. */
  readonly live?: boolean
}

export function Notice({ id, tone = 'info', title, children, action, onDismiss, live = true }: NoticeProps) {
  return (
    <div
      id={id}
      className={classes(styles.notice, styles[tone])}
      role={live ? (tone === 'error' ? 'alert' : 'status') : undefined}
    >
      <span className={styles.glyph} aria-hidden="true">
        {glyphs[tone]}
      </span>
      <div className={styles.words}>
        {title && <strong className={styles.title}>{title}</strong>}
        {children && <div>{children}</div>}
      </div>
      {(action || onDismiss) && (
        <div className={styles.actions}>
          {action}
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
