import { useId, useState } from 'react'
import { Button } from '../../kit/Button.tsx'
import { classes } from '../../kit/classes.ts'
import { Slider } from '../../kit/form/Slider.tsx'
import { Group } from '../../kit/Group.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { Text } from '../../kit/Text.tsx'
import { VisuallyHidden } from '../../kit/VisuallyHidden.tsx'
import styles from './SimPedalsPanel.module.css'

interface SimPedalsPanelProps {
  readonly cadenceRpm: number
  readonly onSetCadence: (rpm: number) => void
  readonly defaultOpen?: boolean
  readonly compact?: boolean
  readonly docked?: boolean
  readonly error?: string | undefined
  readonly onDismissError?: () => void
}

const highestRpm = 130
const presets = [0, 60, 90, 110, 130]

export function SimPedalsPanel({
  cadenceRpm,
  onSetCadence,
  defaultOpen = false,
  compact = false,
  docked = false,
  error,
  onDismissError,
}: SimPedalsPanelProps) {
  const id = useId()
  const [open, setOpen] = useState(defaultOpen)
  const reading = cadenceRpm === 0 ? 'stopped' : `${cadenceRpm} rpm`
  return (
    <section aria-label="Simulated pedalling" className={classes(styles.panel, docked && styles.docked)}>
      <button
        type="button"
        className={styles.tab}
        aria-expanded={open}
        aria-controls={id}
        aria-label={docked ? `Sim pedals ${reading}` : undefined}
        title={compact || docked ? `Sim pedals: ${reading}` : undefined}
        data-track="sim-pedals"
        onClick={() => setOpen(!open)}
      >
        <span aria-hidden="true">≈</span>
        {compact ? (
          <VisuallyHidden>Sim pedals {reading}</VisuallyHidden>
        ) : (
          <>
            {!docked && 'Sim pedals'} <span className={styles.reading}>{reading}</span>
          </>
        )}
      </button>
      <div id={id} className={styles.body} hidden={!open}>
        {!compact && (
          <Slider
            label="Cadence"
            min={0}
            max={highestRpm}
            step={5}
            value={Math.min(highestRpm, cadenceRpm)}
            format={(rpm) => `${rpm} rpm`}
            onCommit={onSetCadence}
          />
        )}
        <Group aria-label="Cadence presets" className={styles.presets}>
          {presets.map((rpm) => (
            <Button key={rpm} aria-pressed={rpm === cadenceRpm} onClick={() => onSetCadence(rpm)}>
              {rpm === 0 ? 'Stop' : rpm}
            </Button>
          ))}
        </Group>
        {!compact && (
          <Text size="small" tone="quiet">
            The trainer is simulated. In ERG it holds the target whatever the cadence; otherwise power follows
            cadence.
          </Text>
        )}
        {error && (
          <Notice tone="error" onDismiss={onDismissError}>
            {error}
          </Notice>
        )}
      </div>
    </section>
  )
}
