import { Row, Stack } from '../../../kit/Layout.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Text } from '../../../kit/Text.tsx'
import { CopyButton } from '../CopyButton.tsx'
import styles from './assistants.module.css'

const places = [
  ['Claude', 'Settings → Connectors → Add custom connector'],
  ['ChatGPT', 'Turn on developer mode, then Settings → Apps → Create'],
] as const

/** How to connect an assistant, which begins there and not here. */
export function AssistantSetup(props: {
  readonly address: string
  readonly onOpenSteps: (() => void) | undefined
}) {
  const { address, onOpenSteps } = props
  return (
    <Stack gap={3}>
      <p>To connect one, add this address in the assistant:</p>
      <Row wrap gap={3}>
        <code className={styles.address}>{address}</code>
        <CopyButton text={address} label="Copy" />
      </Row>
      <dl className={styles.places}>
        {places.map(([name, place]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{place}</dd>
          </div>
        ))}
      </dl>
      <Text size="small" tone="quiet">
        Your assistant then opens Ormelo’s sign-in page. Sign in and choose Connect.{' '}
        {onOpenSteps && (
          <LinkButton onClick={onOpenSteps}>Steps for Claude Code, Cursor and others</LinkButton>
        )}
      </Text>
    </Stack>
  )
}
