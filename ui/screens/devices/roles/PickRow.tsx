import type { ReactNode } from 'react'
import { classes } from '../../../kit/classes.ts'
import { OptionCard } from '../../../kit/form/OptionCard.tsx'
import { Text } from '../../../kit/Text.tsx'
import { AboutDeviceButton, type AboutDeviceButtonProps } from '../AboutDeviceButton.tsx'
import type { TileReading } from '../role-tiles.ts'
import styles from './PickRow.module.css'

interface PickRowProps {
  readonly title: string
  readonly detail: ReactNode
  readonly live?: TileReading
  readonly checked: boolean
  /** The row that leaves the role to nobody. */
  readonly none?: boolean
  readonly disabled: boolean
  readonly onPick: () => void
  readonly about?: AboutDeviceButtonProps
  /** Keeps the place of the about buttons, so that all rows are equally wide. */
  readonly aboutColumn?: boolean
  readonly track: string
  readonly trackId: string
}

export function PickRow(props: PickRowProps) {
  const { title, detail, live, checked, none = false, disabled, onPick, about, aboutColumn = false } = props
  const option = (
    <OptionCard
      title={title}
      description={detail}
      trailing={live && <LiveReading {...live} />}
      chosen={checked}
      className={classes(none && styles.none)}
      data-track={props.track}
      data-track-id={props.trackId}
      disabled={disabled}
      onClick={() => {
        if (!checked) onPick()
      }}
    />
  )
  if (!aboutColumn) return option
  return (
    <div className={styles.row}>
      {option}
      {about ? <AboutDeviceButton {...about} /> : <span />}
    </div>
  )
}

function LiveReading({ value, unit }: TileReading) {
  return (
    <span className={classes(styles.live, value === undefined && styles.off)}>
      {value ?? '—'}
      {value !== undefined && unit && (
        <Text as="span" size="small" tone="quiet">
          {' '}
          {unit}
        </Text>
      )}
    </span>
  )
}
