import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { Text } from '../../../kit/Text.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { CopyButton } from '../CopyButton.tsx'
import styles from './assistants.module.css'

const places = [
  ['Claude', 'Settings → Connectors → Add custom connector'],
  ['ChatGPT', 'Turn on developer mode, then Settings → Apps → Create'],
] as const

/** How to connect an assistant, which begins there and not here. */
export function AssistantSetup({ address }: { readonly address: string }) {
  const { info, links } = usePlatform()
  const { run, errorOf } = useOperations<'steps'>()
  const { website } = info
  const error = errorOf('steps')
  const openSteps = (origin: string) =>
    run({ key: 'steps', operation: 'openAssistantSteps', failure: 'Couldn’t open the steps' }, () =>
      links.open(new URL('/agents/', origin).href),
    )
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
        {website && (
          <LinkButton onClick={() => openSteps(website)}>Steps for Claude Code, Cursor and others</LinkButton>
        )}
      </Text>
      {error && <FormAlert>{error}</FormAlert>}
    </Stack>
  )
}
