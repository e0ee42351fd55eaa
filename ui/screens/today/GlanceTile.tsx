import type { ReactNode } from 'react'
import { classes } from '../../kit/classes.ts'
import { Surface } from '../../kit/Surface.tsx'
import { Text } from '../../kit/Text.tsx'
import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'
import styles from './GlanceTile.module.css'
import type { GlanceReading } from './state/glance-readings.ts'

interface GlanceTileProps {
  readonly read: GlanceReading
  /** After the label. */
  readonly age?: ReactNode
  readonly onOpen?: (() => void) | undefined
  /** What opening it does, in words. */
  readonly openLabel?: string
}

export function GlanceTile({ read, age, onOpen, openLabel }: GlanceTileProps) {
  const { label, value, unit, isWord, italic, dim, note } = read
  const content = (
    <>
      <span className={styles.label}>
        {label}
        {age}
      </span>
      <span
        className={classes(
          styles.value,
          isWord && styles.word,
          italic && styles.italic,
          (dim || value === undefined) && styles.dim,
        )}
      >
        {value ?? <span aria-hidden="true">–</span>}
        {unit && <small> {unit}</small>}
      </span>
      {note && (
        <Text as="span" size="small" tone="soft" tabular>
          {note}
        </Text>
      )}
    </>
  )
  if (!onOpen) {
    return (
      <Surface padding="none" className={styles.tile}>
        {content}
      </Surface>
    )
  }
  return (
    <Surface
      as="button"
      interactive
      padding="none"
      className={styles.tile}
      data-track="glance"
      data-track-id={label}
      onClick={onOpen}
    >
      {content}
      {openLabel && <VisuallyHidden>, {openLabel}</VisuallyHidden>}
    </Surface>
  )
}
