import type { ReactNode } from 'react'
import { Button, type ButtonProps } from '../../../kit/Button.tsx'
import { Group } from '../../../kit/Group.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { WhyButton } from '../../why/WhyButton.tsx'
import styles from './Answers.module.css'

export interface AnswerButton {
  readonly label: string
  readonly onClick: () => void
  readonly track?: string | undefined
  readonly shortcut?: string | undefined
}

interface AnswerButtonsProps {
  /** What the answers belong to. */
  readonly label: string
  readonly answers: readonly AnswerButton[]
  readonly size?: ButtonProps['size']
  /** The label of the answer that is being saved: all others wait for it. */
  readonly pending?: string | undefined
  /** For answers that appear in the place of what had the focus. */
  readonly focusFirst?: boolean
}

/** Equal answers side by side. */
export function AnswerButtons({
  label,
  answers,
  size = 'large',
  pending,
  focusFirst = false,
}: AnswerButtonsProps) {
  return (
    <Group aria-label={label} className={styles.group}>
      {answers.map((answer, index) => (
        <Button
          key={answer.label}
          size={size}
          loading={pending === answer.label}
          disabled={pending !== undefined}
          data-track={answer.track}
          autoFocus={focusFirst && index === 0}
          aria-keyshortcuts={answer.shortcut}
          onClick={answer.onClick}
        >
          {answer.label}
        </Button>
      ))}
    </Group>
  )
}

/** An answer that stands back behind the others. */
export function QuietAnswer({
  label,
  onClick,
  track,
  pending,
}: AnswerButton & Pick<AnswerButtonsProps, 'pending'>) {
  return (
    <LinkButton
      disabled={pending !== undefined}
      aria-busy={pending === label || undefined}
      data-track={track}
      onClick={onClick}
    >
      {label}
    </LinkButton>
  )
}

/** Explains what stands above it. */
export function QuietWhy({
  onWhy,
  disabled = false,
}: {
  readonly onWhy: () => void
  readonly disabled?: boolean
}) {
  return <WhyButton withWord className={styles.why} disabled={disabled} onClick={onWhy} />
}

/** The answers of a question with what else it offers below them. */
export function AnswerStack({
  children,
  quiet,
}: {
  readonly children: ReactNode
  readonly quiet?: ReactNode
}) {
  return (
    <div className={styles.stack}>
      {children}
      {quiet && <div className={styles.quiet}>{quiet}</div>}
    </div>
  )
}
