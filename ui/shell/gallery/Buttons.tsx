import { Plus, Settings } from 'lucide-react'
import { Button, type ButtonSize, type ButtonVariant } from '../../kit/Button.tsx'
import { IconButton } from '../../kit/IconButton.tsx'
import { Row } from '../../kit/Layout.tsx'
import { LinkButton } from '../../kit/LinkButton.tsx'
import { RideMark } from '../../parts/marks/RideMark.tsx'
import styles from './Gallery.module.css'
import { Section } from './Section.tsx'

const variants: readonly ButtonVariant[] = [
  'primary',
  'brand',
  'secondary',
  'ghost',
  'danger',
  'dangerOutline',
  'amber',
  'onAccent',
  'outline',
  'raised',
]
const buttonSizes: readonly ButtonSize[] = ['medium', 'dialog', 'large', 'bike', 'ride']

export function Buttons() {
  return (
    <Section title="Buttons">
      {variants.map((variant) => (
        <Row key={variant} wrap gap={3} className={variant === 'onAccent' ? styles.accentRow : undefined}>
          <Button variant={variant}>{variant}</Button>
          <Button variant={variant}>
            <Plus size={16} aria-hidden="true" />
            With a mark
          </Button>
          <Button variant={variant} loading>
            Saving…
          </Button>
          <Button variant={variant} disabled>
            Disabled
          </Button>
        </Row>
      ))}
      <Row wrap gap={3}>
        {buttonSizes.map((size) => (
          <Button key={size} size={size} variant="primary">
            <RideMark />
            {size}
          </Button>
        ))}
      </Row>
      <Row wrap gap={3}>
        <IconButton label="Settings" size="sm">
          <Settings />
        </IconButton>
        <IconButton label="Settings">
          <Settings />
        </IconButton>
        <IconButton label="Settings" size="lg">
          i
        </IconButton>
        <IconButton label="Settings" variant="ghost">
          <Settings />
        </IconButton>
        <IconButton label="Settings" disabled>
          <Settings />
        </IconButton>
        <LinkButton>How Ormelo works</LinkButton>
      </Row>
    </Section>
  )
}
