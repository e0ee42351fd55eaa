import { type ComponentPropsWithoutRef, type ReactNode, useContext } from 'react'
import { classes } from '../classes.ts'
import styles from './List.module.css'
import { RowElementContext } from './ListRows.tsx'

interface ListRowProps {
  /** Makes the row's body one button. */
  readonly onPress?: () => void
  /** Further attributes of that button, such as its usage name. */
  readonly pressProps?: ComponentPropsWithoutRef<'button'> & {
    readonly [data: `data-${string}`]: string | undefined
  }
  readonly align?: 'center' | 'start'
  /** At the end of the body, part of what is pressed. */
  readonly trailing?: ReactNode
  /** Controls of their own, beside the body. */
  readonly actions?: ReactNode
  readonly below?: ReactNode
  readonly children: ReactNode
}

export function ListRow({
  onPress,
  pressProps,
  align = 'center',
  trailing,
  actions,
  below,
  children,
}: ListRowProps) {
  const Element = useContext(RowElementContext)
  const body = (
    <>
      <div className={styles.body}>{children}</div>
      {trailing && <div className={styles.trailing}>{trailing}</div>}
    </>
  )
  return (
    <Element className={styles.row}>
      <div className={styles.line}>
        {onPress ? (
          <button
            type="button"
            {...pressProps}
            className={classes(styles.press, styles[align], pressProps?.className)}
            onClick={onPress}
          >
            {body}
          </button>
        ) : (
          <div className={classes(styles.still, styles[align])}>{body}</div>
        )}
        {actions && <div className={styles.actions}>{actions}</div>}
      </div>
      {below}
    </Element>
  )
}
