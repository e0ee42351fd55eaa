import { formatCount } from '#core/words/numbers.ts'
import { Row } from '../../../kit/Layout.tsx'
import { Text } from '../../../kit/Text.tsx'

/** Counts with what they count, side by side. */
export function Tally({ counts }: { readonly counts: readonly (readonly [label: string, count: number])[] }) {
  return (
    <Row as="ul" wrap gap={5} style={{ rowGap: 'var(--space-1)' }}>
      {counts.map(([label, count]) => (
        <li key={label}>
          <Text as="strong" size="figure" tabular>
            {formatCount(count)}
          </Text>{' '}
          <Text as="span" size="small" tone="soft">
            {label}
          </Text>
        </li>
      ))}
    </Row>
  )
}
