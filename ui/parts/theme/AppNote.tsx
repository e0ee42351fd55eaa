import type { ReactNode } from 'react'
import type { Instant } from '#core/base/days.ts'
import { classes } from '../../kit/classes.ts'
import { Row } from '../../kit/Layout.tsx'
import { Text } from '../../kit/Text.tsx'
import styles from './AppNote.module.css'
import { LogoMark } from './LogoMark.tsx'

interface AppNoteProps {
  /** The date in words. */
  readonly when: string
  readonly dateTime?: Instant
  readonly label?: string
  readonly fine?: ReactNode
  readonly actions?: ReactNode
  /** On a ground of its own. */
  readonly card?: boolean
  readonly children: ReactNode
}

/** What Ormelo itself has to say, signed and dated. */
export function AppNote(props: AppNoteProps) {
  const { when, dateTime, label = `Ormelo’s note, ${when}`, card = false } = props
  return (
    <article className={classes(styles.note, card && styles.card)} aria-label={label}>
      <header className={styles.head}>
        <LogoMark className={styles.logo} />
        <b>Ormelo</b>
        {dateTime ? <time dateTime={dateTime}>{when}</time> : <span>{when}</span>}
      </header>
      <Text as="div" size="lead">
        {props.children}
      </Text>
      {props.fine && (
        <Text size="small" tone="soft">
          {props.fine}
        </Text>
      )}
      {props.actions && <Row wrap>{props.actions}</Row>}
    </article>
  )
}
