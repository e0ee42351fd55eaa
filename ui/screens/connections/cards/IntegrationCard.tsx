import type { ReactNode } from 'react'
import { Chip, type ChipProps } from '../../../kit/Chip.tsx'
import { classes } from '../../../kit/classes.ts'
import { Facts } from '../../../kit/Facts.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import styles from './IntegrationCard.module.css'

export interface CardStatus {
  readonly tone: 'working' | 'settled' | 'problem'
  readonly label: string
}

/** Who stands on the card, whatever their state. */
export interface CardIdentity {
  readonly id: string
  readonly name: string
  /** One or two letters, or a sign. */
  readonly mark: string
  readonly brand?: 'strava' | 'wahoo' | 'eight-sleep' | 'trainerroad' | 'zwift' | undefined
  readonly summary: string
}

export interface IntegrationCardProps extends Omit<CardIdentity, 'summary'> {
  readonly summary?: string | undefined
  /** After the name. */
  readonly beside?: ReactNode
  readonly status?: CardStatus | undefined
  readonly detail?: ReactNode
  readonly actions?: ReactNode
  /** Its state is not known yet: the card keeps the room for what will stand there. */
  readonly loading?: boolean | undefined
  readonly children?: ReactNode
}

const chipTones: Readonly<Record<CardStatus['tone'], ChipProps['tone']>> = {
  working: 'dashed',
  settled: 'neutral',
  problem: 'solid',
}

/** Where the heading of the card with this id can be found. */
export const cardHeadingId = (id: string) => `integration-${id}`

/** One outside service or way in for rides. */
export function IntegrationCard(props: IntegrationCardProps) {
  const { id, name, mark, brand, summary, beside, status, detail, actions, loading, children } = props
  return (
    <Surface
      as="section"
      aria-labelledby={cardHeadingId(id)}
      className={classes(styles.card, loading && styles.loading)}
      aria-busy={loading || undefined}
    >
      <span className={classes(styles.mark, brand && styles[brand])} aria-hidden="true">
        {mark}
      </span>
      <Row wrap className={styles.title}>
        <Text as="h3" size="subheading" id={cardHeadingId(id)} tabIndex={-1}>
          {name}
        </Text>
        {beside}
        {status && !loading && <Chip tone={chipTones[status.tone]}>{status.label}</Chip>}
      </Row>
      {(summary || detail) && (
        <Stack gap={1} className={styles.words}>
          {summary && (
            <Text size="small" tone="soft">
              {summary}
            </Text>
          )}
          {detail && (
            <Text size="small" tone="quiet" className={styles.detail}>
              {typeof detail === 'string' ? <Facts>{detail}</Facts> : detail}
            </Text>
          )}
        </Stack>
      )}
      {actions && (
        <Row wrap className={styles.actions}>
          {actions}
        </Row>
      )}
      <Stack gap={4} className={styles.body}>
        {children}
      </Stack>
    </Surface>
  )
}
