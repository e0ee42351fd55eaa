import { type ReactNode, useId, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import { useStateWithLatest } from '../hooks/use-state-with-latest.ts'
import { VisuallyHidden } from '../VisuallyHidden.tsx'
import styles from './NumberField.module.css'
import { readNumber } from './read-number.ts'
import { TextInput, type TextInputProps } from './TextInput.tsx'

interface NumberFieldProps extends Pick<TextInputProps, 'unit' | 'unitPlacement' | 'nudge'> {
  readonly label: ReactNode
  readonly labelNote?: ReactNode
  readonly labelHidden?: boolean
  readonly value: number | undefined
  /** An empty box stands for no value. */
  readonly optional?: boolean
  /** Keeps the value; its failure is shown under the box. */
  readonly onCommit: (value: number | undefined) => Promise<void>
  readonly hint?: ReactNode
  readonly placeholder?: string
  readonly inputMode?: 'numeric' | 'decimal'
}

type Status =
  { readonly state: 'idle' | 'saving' | 'saved' } | { readonly state: 'error'; readonly message: string }

const saveFailure = 'Couldn’t save. Try again.'

/** A number that saves itself when the rider leaves the box or presses Enter. */
export function NumberField({
  label,
  labelNote,
  labelHidden = false,
  unitPlacement = 'after',
  value,
  optional = false,
  onCommit,
  hint,
  inputMode = 'numeric',
  ...box
}: NumberFieldProps) {
  const id = useId()
  const [draft, changeDraft, latestDraft] = useStateWithLatest<string | undefined>(undefined)
  const [status, setStatus] = useState<Status>({ state: 'idle' })

  const commit = async () => {
    const text = latestDraft()
    if (text === undefined || status.state === 'saving') return
    const read = readNumber(text, optional)
    if (!read.ok) {
      setStatus({ state: 'error', message: 'Enter a number.' })
      return
    }
    if (read.value === value) {
      changeDraft(() => undefined)
      setStatus({ state: 'idle' })
      return
    }
    setStatus({ state: 'saving' })
    try {
      await onCommit(read.value)
      // what was typed meanwhile waits for its own commit
      changeDraft((latest) => (latest === text ? undefined : latest))
      setStatus({ state: 'saved' })
    } catch (error) {
      console.error('[ormelo:ui] saving a number field failed', label, error)
      setStatus({ state: 'error', message: errorMessageOf(error, saveFailure) })
    }
  }

  const bound = (
    <label htmlFor={id} className={styles.label}>
      {label}
      {labelNote && <> {labelNote}</>}
    </label>
  )
  const note = status.state === 'error' ? status.message : hint
  return (
    <div className={styles.field}>
      {labelHidden ? <VisuallyHidden>{bound}</VisuallyHidden> : bound}
      <div className={styles.row}>
        <TextInput
          {...box}
          id={id}
          width="value"
          unitPlacement={unitPlacement}
          inputMode={inputMode}
          value={draft ?? (value === undefined ? '' : String(value))}
          invalid={status.state === 'error'}
          aria-describedby={note ? `${id}note` : undefined}
          onChange={(event) => {
            const text = event.target.value
            changeDraft(() => text)
            if (status.state !== 'saving') setStatus({ state: 'idle' })
          }}
          onBlur={commit}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return
            event.preventDefault()
            void commit()
          }}
        />
        <span role="status" className={styles.status}>
          {status.state === 'saving' && 'Saving…'}
          {status.state === 'saved' && 'Saved'}
        </span>
      </div>
      {note && (
        <p
          id={`${id}note`}
          role={status.state === 'error' ? 'alert' : undefined}
          className={status.state === 'error' ? styles.error : styles.hint}
        >
          {note}
        </p>
      )}
    </div>
  )
}
