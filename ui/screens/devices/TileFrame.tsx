import type { ReactNode } from 'react'
import type { PairedDevice } from '#core/devices/records.ts'
import { classes } from '../../kit/classes.ts'
import { Group } from '../../kit/Group.tsx'
import { ConnectionChip } from './ConnectionChip.tsx'
import styles from './TileFrame.module.css'

interface TileFrameProps {
  readonly name: string
  readonly label: ReactNode
  readonly device?: PairedDevice
  /** Stands in the place of the device's name. */
  readonly title?: string
  readonly look?: 'away' | 'pressed' | 'vacant' | 'unused'
  readonly hints: readonly (string | undefined)[]
  readonly foot: ReactNode
  /** The reading; its place is kept also while there is none. */
  readonly children?: ReactNode
  /** Mostly there is no reading: its place comes after the words. */
  readonly rarelyReads?: boolean
}

export function TileFrame(props: TileFrameProps) {
  const { name, label, device, title, look, hints, foot, children, rarelyReads } = props
  return (
    <li
      aria-label={name}
      className={classes(styles.tile, look && styles[look], rarelyReads && styles.rarelyReads)}
    >
      <div className={styles.head}>
        <span className={styles.label}>{label}</span>
        {device && <ConnectionChip connection={device.connection} />}
      </div>
      {children !== undefined && <div className={styles.value}>{children}</div>}
      <div className={styles.words}>
        <p className={styles.name}>{device?.name ?? title}</p>
        {hints.map((hint) => hint && <p key={hint}>{hint}</p>)}
      </div>
      <Group aria-label={name} className={styles.foot}>
        {foot}
      </Group>
    </li>
  )
}
