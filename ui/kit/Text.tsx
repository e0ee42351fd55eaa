import type { ComponentProps, ElementType } from 'react'
import { classes } from './classes.ts'
import styles from './Text.module.css'

interface TextProps extends ComponentProps<'p'> {
  readonly as?: ElementType
  readonly size?: 'caption' | 'small' | 'body' | 'label' | 'lead' | 'subheading' | 'heading' | 'figure'
  readonly tone?: 'soft' | 'quiet' | 'error'
  /** For figures that change in place or stand below one another. */
  readonly tabular?: boolean
}

/** Words in one of the type sizes: a paragraph, unless `as` names another element. */
export function Text({ as: Element = 'p', size, tone, tabular, className, ...rest }: TextProps) {
  return (
    <Element
      {...rest}
      className={classes(size && styles[size], tone && styles[tone], tabular && styles.tabular, className)}
    />
  )
}
