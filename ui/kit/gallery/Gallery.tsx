import { Play, Plus, Settings } from 'lucide-react'
import { useState } from 'react'
import { Button, type ButtonSize, type ButtonVariant } from '../Button.tsx'
import { Chip } from '../Chip.tsx'
import { ConfirmDialog } from '../dialog/ConfirmDialog.tsx'
import { Dialog, type DialogSize } from '../dialog/Dialog.tsx'
import { PillChoice } from '../form/PillChoice.tsx'
import { Segmented } from '../form/Segmented.tsx'
import { Select } from '../form/Select.tsx'
import { SwitchRow } from '../form/SwitchRow.tsx'
import { TextField } from '../form/TextField.tsx'
import { IconButton } from '../IconButton.tsx'
import { LinkButton } from '../LinkButton.tsx'
import { Notice } from '../Notice.tsx'
import { ProgressBar } from '../ProgressBar.tsx'
import { ScreenTitle } from '../ScreenTitle.tsx'
import { StatusChip } from '../StatusChip.tsx'
import { type Theme, ThemeRoot } from '../theme/theme.tsx'
import styles from './Gallery.module.css'
import { Pickers } from './Pickers.tsx'
import { Row, Section } from './Section.tsx'
import { Workouts } from './Workouts.tsx'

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
const dialogSizes: readonly DialogSize[] = [
  'default',
  'wide',
  'detail',
  'tap',
  'paused',
  'bike',
  'sheet',
  'ask',
]

/** Every control in every state, on one page of the development build. */
export function Gallery() {
  const [theme, setTheme] = useState<Theme>('dark')
  return (
    <ThemeRoot key={theme} initial={theme} pinned>
      <div data-theme={theme} className={styles.ground}>
        <main className={styles.page} aria-labelledby="kit-title">
          <Row>
            <ScreenTitle id="kit-title">Kit</ScreenTitle>
            <Segmented
              label="Theme"
              value={theme}
              onChange={setTheme}
              options={[
                { value: 'dark', label: 'Dark' },
                { value: 'light', label: 'Light' },
              ]}
            />
          </Row>
          <Workouts />
          <Colours />
          <Types />
          <Buttons />
          <Fields />
          <Choices />
          <Pickers />
          <Messages />
          <Dialogs />
        </main>
      </div>
    </ThemeRoot>
  )
}

function Colours() {
  const grounds = ['well', 'ground', 'surface', 'raised', 'hover']
  return (
    <Section title="Colours">
      <Row>
        {grounds.map((name) => (
          <div key={name} className={styles.swatch} style={{ background: `var(--${name})` }}>
            {name}
          </div>
        ))}
      </Row>
      <Row>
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

function Types() {
  const names = ['display', 'title', 'heading', 'subheading', 'lead', 'body', 'label', 'small', 'caption']
  return (
    <Section title="Type">
      <Row>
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

function Buttons() {
  return (
    <Section title="Buttons">
      {variants.map((variant) => (
        <div key={variant} className={variant === 'onAccent' ? styles.accentRow : styles.row}>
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
        </div>
      ))}
      <Row>
        {buttonSizes.map((size) => (
          <Button key={size} size={size} variant="primary">
            <Play size="1em" fill="currentcolor" aria-hidden="true" />
            {size}
          </Button>
        ))}
      </Row>
      <Row>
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

function Fields() {
  const [text, setText] = useState('Hill repeats')
  const [password, setPassword] = useState('correct horse')
  const [search, setSearch] = useState('3 × 12')
  const [unit, setUnit] = useState('kg')
  return (
    <Section title="Fields">
      <div className={styles.grid}>
        <TextField label="Name" value={text} onChange={setText} hint="At most 35 characters." />
        <TextField label="Email" type="email" value="" onChange={() => {}} placeholder="you@example.com" />
        <TextField label="Password" type="password" value={password} onChange={setPassword} />
        <TextField label="Search" type="search" value={search} onChange={setSearch} />
        <TextField
          label="Code"
          value="1234"
          onChange={() => {}}
          invalid
          hint="Enter the 8-digit code from the email."
        />
        <TextField label="Disabled" value="rider@example.com" onChange={() => {}} disabled />
        <Select
          label="Weight unit"
          value={unit}
          onChange={setUnit}
          options={[
            { value: 'kg', label: 'Kilograms' },
            { value: 'lb', label: 'Pounds' },
          ]}
        />
        <Select
          label="Disabled"
          value="a"
          disabled
          onChange={() => {}}
          options={[{ value: 'a', label: 'Any length' }]}
        />
      </div>
    </Section>
  )
}

function Choices() {
  const [zoom, setZoom] = useState('week')
  const [pill, setPill] = useState('45')
  const [on, setOn] = useState(true)
  return (
    <Section title="Choices">
      <Segmented
        label="Zoom"
        value={zoom}
        onChange={setZoom}
        options={[
          { value: 'week', label: 'Week' },
          { value: 'month', label: 'Month' },
          { value: 'plan', label: 'Plan' },
        ]}
      />
      <PillChoice
        label="How long can you ride?"
        hint="On a usual Tuesday."
        value={pill}
        onChange={setPill}
        options={['30', '45', '60', '90'].map((value) => ({ value, label: `${value} min` }))}
      />
      <SwitchRow
        label="Upload rides automatically"
        description="Each ride goes up as soon as you save it."
        checked={on}
        onChange={setOn}
      />
      <SwitchRow label="Watch the folder" checked={false} onChange={() => {}} />
      <SwitchRow label="Waiting for an answer" checked pending onChange={() => {}} />
    </Section>
  )
}

function Messages() {
  return (
    <Section title="Messages">
      <Notice>Your trainer holds the target for you.</Notice>
      <Notice tone="success" title="Saved" onDismiss={() => {}}>
        The ride is on its way to your calendar.
      </Notice>
      <Notice tone="warning" title="Sign in needs a connection">
        Connect to the internet and try again. Once you are signed in, Ormelo works without one.
      </Notice>
      <Notice tone="error" live={false} action={<Button>Try again</Button>}>
        Couldn't load your rides: Can't reach the server.
      </Notice>
      <Row>
        <Chip>Recovery</Chip>
        <Chip tone="muted">Recovery</Chip>
        <Chip tone="solid">Base plan</Chip>
        <Chip tone="dashed">Too new</Chip>
        <Chip size="large">Ramp test</Chip>
      </Row>
      <Row>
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

function Dialogs() {
  const [size, setSize] = useState<DialogSize | 'confirm'>()
  const close = () => setSize(undefined)
  return (
    <Section title="Dialogs">
      <Row>
        {dialogSizes.map((name) => (
          <Button key={name} onClick={() => setSize(name)}>
            {name}
          </Button>
        ))}
        <Button onClick={() => setSize('confirm')}>confirm</Button>
      </Row>
      {size === 'confirm' && (
        <ConfirmDialog
          title="Leave without saving the goal?"
          description="What you chose so far is dropped."
          primary={{ label: 'Stay', onClick: close }}
          secondary={{ label: 'Leave', onClick: close }}
        />
      )}
      {size && size !== 'confirm' && (
        <Dialog
          size={size}
          title="Long Hollow"
          titleItalic
          kicker="Tuesday 14 October"
          description="Four steady climbs just under your threshold, with enough rest to do each of them well."
          badge={<Chip>Sweet spot</Chip>}
          onClose={close}
        >
          <Growing />
        </Dialog>
      )}
    </Section>
  )
}

function Growing() {
  const [lines, setLines] = useState(2)
  return (
    <div className={styles.stack}>
      {Array.from({ length: lines }, (_, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines are all alike
        <p key={line}>Hold 88 to 92 % for twelve minutes, then spin easily for four.</p>
      ))}
      <Row>
        <Button onClick={() => setLines(lines + 4)}>More</Button>
        <Button onClick={() => setLines(2)}>Less</Button>
      </Row>
    </div>
  )
}
