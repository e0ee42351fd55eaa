import { type ReactNode, useId } from 'react'
import { pressUnless } from '../press-unless.ts'
import styles from './SwitchRow.module.css'

export interface SwitchRowProps {
  readonly label: ReactNode
  readonly description?: ReactNode
  readonly checked: boolean
  readonly onChange: (on: boolean) => void
  readonly disabled?: boolean
  readonly pending?: boolean
  /** The switch's name in usage records. */
  readonly track?: string
}

export function SwitchRow({
  label,
  description,
  checked,
  onChange,
  disabled = false,
  pending = false,
  track,
}: SwitchRowProps) {
  const id = useId()
  return (
    <div className={styles.row}>
      <label htmlFor={id} className={styles.words}>
        <span id={`${id}label`} className={styles.label}>
          {label}
        </span>
        {description && (
          <span id={`${id}description`} className={styles.description}>
            {description}
          </span>
        )}
      </label>
      <button
        type="button"
        id={id}
        role="switch"
        className={styles.switch}
        aria-checked={checked}
        aria-labelledby={`${id}label`}
        aria-describedby={description ? `${id}description` : undefined}
        aria-busy={pending || undefined}
        data-track={track}
        {...pressUnless(disabled || pending, () => onChange(!checked))}
      />
    </div>
  )
}
