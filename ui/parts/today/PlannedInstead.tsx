import type { ReactNode } from 'react'
import type { PowerZoneNumber } from '#core/training/zones.ts'
import { formatRideMinutes } from '#core/words/durations.ts'
import { classes } from '../../kit/classes.ts'
import styles from './PlannedInstead.module.css'
import { ZoneBadge } from './ZoneBadge.tsx'

export interface SwapRide {
  readonly zone: PowerZoneNumber
  readonly name: string
  readonly minutes: number
}

interface PlannedInsteadProps {
  readonly planned: SwapRide
  readonly instead: SwapRide
  readonly note?: ReactNode
  readonly tone?: 'neutral' | 'card'
  readonly className?: string
}

/** A planned ride over the one that is offered in its place. */
export function PlannedInstead({ planned, instead, note, tone = 'neutral', className }: PlannedInsteadProps) {
  return (
    <div className={classes(styles.swap, styles[tone], className)}>
      <Row label="Planned" ride={planned} was />
      <Row label="Instead" ride={instead} />
      {note && <p className={styles.note}>{note}</p>}
    </div>
  )
}

function Row(props: { readonly label: string; readonly ride: SwapRide; readonly was?: boolean }) {
  const { label, ride, was = false } = props
  return (
    <div className={classes(styles.row, was && styles.was)}>
      <span className={styles.label}>{label}</span>
      <ZoneBadge zone={ride.zone} />
      <em className={styles.name}>{ride.name}</em>
      <span className={styles.minutes}>{formatRideMinutes(ride.minutes)}</span>
    </div>
  )
}
