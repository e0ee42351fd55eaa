import { CalendarDays, Check, Eye } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { formatRelativeDay } from '#core/base/day-words.ts'
import { type Instant, localDateOf } from '#core/base/days.ts'
import type { Assistant, AssistantList } from '#core/contract/records/sign-in-records.ts'
import { type ClockStyle, formatClockTime } from '#core/words/measures.ts'
import { capitalize, joinFacts } from '#core/words/phrases.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import { Button } from '../../../kit/Button.tsx'
import { Chip } from '../../../kit/Chip.tsx'
import { Facts } from '../../../kit/Facts.tsx'
import { FormAlert } from '../../../kit/form/FormAlert.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { ListRow } from '../../../kit/list/ListRow.tsx'
import { ListRows } from '../../../kit/list/ListRows.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { AssistantSetup } from './AssistantSetup.tsx'
import styles from './assistants.module.css'

export type AssistantsRead =
  { readonly state: 'noAccount' | 'loading' | 'failed' } | ({ readonly state: 'loaded' } & AssistantList)

interface AssistantsCardProps {
  readonly read: AssistantsRead
  readonly nowMs: number
  readonly clock: ClockStyle
  /** Those disconnected since the screen was opened, the last one first. */
  readonly gone?: readonly string[]
  /** Whose button takes the focus, or `gone` for the line that says who went. */
  readonly focusId: string | undefined
  readonly onDisconnect: (assistant: Assistant) => void
  readonly onRetry: () => void
  /** Absent where there can be no account. */
  readonly onAddEmail: (() => void) | undefined
}

export function AssistantsCard(props: AssistantsCardProps) {
  const { read, onAddEmail, onRetry } = props
  return (
    <Surface as="section" aria-label="Assistants" aria-busy={read.state === 'loading' || undefined}>
      {read.state === 'noAccount' && (
        <Row wrap gap={3} justify="Between">
          <p>To connect an assistant, you need an account first.</p>
          {onAddEmail && <Button onClick={onAddEmail}>Create account</Button>}
        </Row>
      )}
      {read.state === 'loading' && (
        <Stack gap={4}>
          <VisuallyHidden>Loading your assistants</VisuallyHidden>
          <span className={styles.placeholder} />
          <span className={styles.placeholder} />
        </Stack>
      )}
      {read.state === 'failed' && (
        <Row wrap gap={3} justify="Between">
          <FormAlert>Couldn’t load your assistants.</FormAlert>
          <Button onClick={onRetry}>Try again</Button>
        </Row>
      )}
      {read.state === 'loaded' && <Loaded {...props} {...read} />}
    </Surface>
  )
}

function Loaded(props: AssistantsCardProps & AssistantList) {
  const { address, assistants, gone = [], focusId } = props
  const [howToOpen, setHowToOpen] = useState(false)
  const setup = <AssistantSetup address={address} />
  const goneLines = gone.map((name, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two of the same name may go, and the last one comes first
    <GoneLine key={gone.length - index} name={name} focused={focusId === 'gone' && index === 0} />
  ))
  if (assistants.length === 0) {
    return (
      <Stack gap={4}>
        {goneLines}
        <p>No assistants are connected.</p>
        {setup}
      </Stack>
    )
  }
  return (
    <Stack gap={4}>
      {goneLines}
      <ListRows className={styles.rows} aria-label="Connected assistants">
        {assistants.map((assistant) => (
          <AssistantRow key={assistant.id} {...props} assistant={assistant} />
        ))}
      </ListRows>
      <div>
        <Button
          variant="ghost"
          flush="start"
          aria-expanded={howToOpen}
          onClick={() => setHowToOpen(!howToOpen)}
        >
          Connect another assistant
        </Button>
      </div>
      {howToOpen && setup}
    </Stack>
  )
}

function GoneLine({ name, focused }: { readonly name: string; readonly focused: boolean }) {
  const line = useRef<HTMLParagraphElement>(null)
  useEffect(() => {
    if (focused) line.current?.focus({ preventScroll: true })
  }, [focused])
  return (
    <p ref={line} role="status" tabIndex={-1} className={styles.gone}>
      <Check size={16} aria-hidden="true" /> {name} can no longer read your training.
    </p>
  )
}

function AssistantRow(props: AssistantsCardProps & { readonly assistant: Assistant }) {
  const { assistant, nowMs, clock, focusId, onDisconnect } = props
  const { id, name, canChangeCalendar, connectedAt, lastUsedAt, website } = assistant
  const button = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (focusId === id) button.current?.focus({ preventScroll: true })
  }, [focusId, id])
  const connected = `connected ${formatRelativeDay(localDateOf(connectedAt), localDateOf(nowMs))}`
  return (
    <ListRow
      actions={
        <Button
          ref={button}
          aria-label={`Disconnect ${name}, ${connected}`}
          data-track="disconnect-assistant"
          data-track-id={id}
          onClick={() => onDisconnect(assistant)}
        >
          Disconnect
        </Button>
      }
    >
      <Row wrap>
        <Text as="span" size="label">
          {name}
        </Text>
        <Chip tone="muted">
          {canChangeCalendar ? (
            <CalendarDays size={13} aria-hidden="true" />
          ) : (
            <Eye size={13} aria-hidden="true" />
          )}
          {canChangeCalendar ? 'Can change your calendar' : 'Read only'}
        </Chip>
      </Row>
      <Text size="small" tone="quiet">
        <Facts>
          {joinFacts(
            lastUsedWords(lastUsedAt, nowMs, clock),
            capitalize(connected),
            website ? `From ${website}` : undefined,
          )}
        </Facts>
      </Text>
    </ListRow>
  )
}

const hourMs = 3_600_000

function lastUsedWords(lastUsedAt: Instant, nowMs: number, clock: ClockStyle): string {
  const [day, today] = [localDateOf(lastUsedAt), localDateOf(nowMs)]
  if (nowMs - Date.parse(lastUsedAt) < hourMs) return `Last used ${formatTimeAgo(lastUsedAt, nowMs)}`
  if (day === today) return `Last used today at ${formatClockTime(lastUsedAt, clock)}`
  return `Last used ${formatRelativeDay(day, today)}`
}
