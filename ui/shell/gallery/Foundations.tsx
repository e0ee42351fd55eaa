import { Row } from '../../kit/Layout.tsx'
import styles from './Gallery.module.css'
import { Section } from './Section.tsx'

export function Colours() {
  const grounds = ['well', 'ground', 'surface', 'raised', 'hover']
  return (
    <Section title="Colours">
      <Row wrap gap={3}>
        {grounds.map((name) => (
          <div key={name} className={styles.swatch} style={{ background: `var(--${name})` }}>
            {name}
          </div>
        ))}
      </Row>
      <Row wrap gap={3}>
        {[1, 2, 3, 4, 5, 6, 7].map((zone) => (
          <div
            key={zone}
            className={styles.swatch}
            style={{ background: `var(--zone-${zone})`, color: 'var(--on-zone)' }}
          >
            Z{zone}
          </div>
        ))}
      </Row>
    </Section>
  )
}

export function Types() {
  const names = ['display', 'title', 'heading', 'subheading', 'lead', 'body', 'label', 'small', 'caption']
  return (
    <Section title="Type">
      <Row wrap gap={3}>
        {['target', 'ride'].map((name) => (
          <span key={name} className={styles.figure} style={{ font: `var(--type-figure-${name})` }}>
            248 <small>W</small>
          </span>
        ))}
      </Row>
      {names.map((name) => (
        <p key={name} style={{ font: `var(--type-${name})` }}>
          Sweet spot 3 × 12, <em>Long Hollow</em> 248 W <span className={styles.quiet}>{name}</span>
        </p>
      ))}
    </Section>
  )
}
