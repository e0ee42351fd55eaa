import { type ComponentPropsWithoutRef, createContext, type ElementType } from 'react'
import { classes } from '../classes.ts'
import styles from './List.module.css'

/** What a row inside stands as. */
export const RowElementContext = createContext<'li' | 'div'>('div')

export interface ListRowsProps extends ComponentPropsWithoutRef<'ul'> {
  readonly as?: 'ul' | 'div'
  readonly density?: 'compact' | 'regular' | 'roomy'
  readonly inset?: boolean
}

export function ListRows({
  as = 'ul',
  density = 'regular',
  inset = false,
  className,
  ...rest
}: ListRowsProps) {
  const Element: ElementType = as
  return (
    <RowElementContext value={as === 'ul' ? 'li' : 'div'}>
      <Element
        {...rest}
        className={classes(styles.rows, styles[density], inset && styles.inset, className)}
      />
    </RowElementContext>
  )
}
