import { Button } from '../../kit/Button.tsx'
import { Chip } from '../../kit/Chip.tsx'
import { DoneNotice } from '../../kit/DoneNotice.tsx'
import { Row } from '../../kit/Layout.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { ProgressBar } from '../../kit/ProgressBar.tsx'
import { StatusChip } from '../../kit/StatusChip.tsx'
import { Section } from './Section.tsx'

export function Messages() {
  return (
    <Section title="Messages">
      <Notice>Your trainer holds the target for you.</Notice>
      <DoneNotice
        done={{ words: 'The ride is off your calendar for today.', undo: () => {} }}
        undoing={false}
      />
      <Notice tone="success" title="Saved" onDismiss={() => {}}>
        The ride is on its way to your calendar.
      </Notice>
      <Notice tone="warning" title="Signing in needs a connection">
        Connect to the internet and try again. Once you are signed in, Ormelo works without one.
      </Notice>
      <Notice tone="error" live={false} action={<Button>Try again</Button>}>
        Couldn’t load your rides: Can’t reach the server.
      </Notice>
      <Row wrap gap={3}>
        <Chip>Recovery</Chip>
        <Chip tone="muted">Recovery</Chip>
        <Chip tone="solid">Base plan</Chip>
        <Chip tone="dashed">Too new</Chip>
        <Chip size="large">Ramp test</Chip>
      </Row>
      <Row wrap gap={3}>
        <StatusChip tone="settled">Connected</StatusChip>
        <StatusChip tone="working">Connecting</StatusChip>
        <StatusChip tone="quiet">Asleep</StatusChip>
        <StatusChip tone="problem">Lost</StatusChip>
        <StatusChip tone="settled" glyph="dot" bare>
          Connected
        </StatusChip>
      </Row>
      <ProgressBar
        label="Downloading workouts"
        showLabel
        value={0.42}
        caption="1,204 of 2,870"
        captionEnd="2 min"
      />
      <ProgressBar label="Looking for trainers" size="sm" />
    </Section>
  )
}
