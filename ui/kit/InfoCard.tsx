import { type ReactNode, useId } from 'react'
import styles from './InfoCard.module.css'
import { Row } from './Layout.tsx'
import { Surface } from './Surface.tsx'
import { Text } from './Text.tsx'

interface InfoCardProps {
  readonly title: string
  readonly description?: ReactNode
  readonly actions?: ReactNode
  readonly children?: ReactNode
}

/** Something to know, with what the rider can do about it at its end. */
export function InfoCard({ title, description, actions, children }: InfoCardProps) {
  const titleId = useId()
  return (
    <Surface as="section" aria-labelledby={titleId} className={styles.card}>
      <div className={styles.words}>
        <Text as="h2" size="label" id={titleId}>
          {title}
        </Text>
        {description && (
          <Text size="small" tone="soft">
            {description}
          </Text>
        )}
      </div>
      {children && <div className={styles.content}>{children}</div>}
      {actions && <Row wrap>{actions}</Row>}
    </Surface>
  )
}
