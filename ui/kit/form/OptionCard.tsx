import { Check } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { classes } from '../classes.ts'
import { pressUnless } from '../press-unless.ts'
import styles from './OptionCard.module.css'

export interface OptionCardProps extends Omit<ComponentProps<'button'>, 'title'> {
  readonly title: ReactNode
  readonly description?: ReactNode
  readonly note?: ReactNode
  readonly leading?: ReactNode
  readonly trailing?: ReactNode
  readonly chosen?: boolean
  readonly kind?: 'radio' | 'toggle' | 'action'
  readonly size?: 'regular' | 'compact' | undefined
}

/** A whole card to press: one of several answers, a thing to switch, or the way to something. */
export function OptionCard({
  title,
  description,
  note,
  leading,
  trailing,
  chosen = false,
  kind = 'radio',
  size = 'regular',
  type = 'button',
  disabled = false,
  className,
  onClick,
  ...rest
}: OptionCardProps) {
  const state = {
    radio: { role: 'radio', 'aria-checked': chosen },
    toggle: { 'aria-pressed': chosen },
    action: {},
  }[kind]
  const selected = chosen && kind !== 'action'
  return (
    <button
      {...rest}
      {...state}
      {...pressUnless(disabled, onClick)}
      type={type}
      className={classes(styles.card, styles[size], selected && styles.chosen, className)}
    >
      {leading && <span className={styles.leading}>{leading}</span>}
      <span className={styles.words}>
        <span className={styles.title}>{title}</span>
        {description && <span className={styles.description}>{description}</span>}
        {note && <span className={styles.note}>{note}</span>}
      </span>
      {trailing && <span className={styles.trailing}>{trailing}</span>}
      {kind !== 'action' && <span className={styles.check}>{chosen && <Check aria-hidden="true" />}</span>}
    </button>
  )
}
