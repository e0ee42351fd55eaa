import { createContext, type HTMLAttributes } from 'react'
import { classes } from '../classes.ts'
import styles from './List.module.css'

/** What a row inside stands as. */
export const RowElementContext = createContext<'li' | 'div'>('div')

interface ListRowsProps extends HTMLAttributes<HTMLElement> {
  readonly as?: 'ul' | 'div'
  readonly density?: 'compact' | 'regular' | 'roomy'
  readonly inset?: boolean
}

export function ListRows({
  as: Element = 'ul',
  density = 'regular',
  inset = false,
  className,
  ...rest
}: ListRowsProps) {
  return (
    <RowElementContext value={Element === 'ul' ? 'li' : 'div'}>
      <Element
        {...rest}
        className={classes(styles.rows, styles[density], inset && styles.inset, className)}
      />
    </RowElementContext>
  )
}
