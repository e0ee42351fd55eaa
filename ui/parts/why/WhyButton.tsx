import type { Ref } from 'react'
import { classes } from '../../kit/classes.ts'
import { pressUnless } from '../../kit/press-unless.ts'
import styles from './WhyButton.module.css'
import { WhyMark } from './WhyMark.tsx'

interface WhyButtonProps {
  readonly onClick: () => void
  readonly label?: string
  readonly disabled?: boolean
  /** Inside a sentence. */
  readonly inText?: boolean
  readonly withWord?: boolean
  readonly expanded?: boolean
  readonly className?: string | undefined
  readonly ref?: Ref<HTMLButtonElement>
  readonly track?: string
}

export function WhyButton({
  onClick,
  label = 'Why?',
  disabled = false,
  inText = false,
  withWord = false,
  expanded,
  className,
  ref,
  track,
}: WhyButtonProps) {
  return (
    <button
      ref={ref}
      type="button"
      className={classes(styles.button, inText && styles.inText, withWord && styles.withWord, className)}
      aria-label={label}
      aria-expanded={expanded}
      title={withWord ? undefined : 'Why?'}
      data-track={track}
      {...pressUnless(disabled, onClick)}
    >
      <WhyMark />
      {withWord && 'Why?'}
    </button>
  )
}
