import { type FocusEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { rolesSummary } from '#core/devices/device-roles.ts'
import type { DiscoveredDevice, PairedDevice } from '#core/devices/records.ts'
import { capitalize } from '#core/words/phrases.ts'
import { Button } from '../../../kit/Button.tsx'
import { classes } from '../../../kit/classes.ts'
import { Group } from '../../../kit/Group.tsx'
import { Row } from '../../../kit/Layout.tsx'
import { StatusChip } from '../../../kit/StatusChip.tsx'
import { kindSummary, kindWord } from '../device-words.ts'
import styles from './NearbyDeviceCard.module.css'
import { type NearbyState, signalStrength, stateChips } from './nearby-cards.ts'

interface NearbyDeviceCardProps {
  readonly device: DiscoveredDevice
  readonly state: NearbyState
  /** In place of what the card says about the device by itself. */
  readonly detail?: string
  readonly onPair: () => void
  readonly onCancel: () => void
  readonly onDismiss: () => void
  readonly onDetails?: (device: PairedDevice) => void
  /** Settles once the device is forgotten, or could not be. */
  readonly onForget: (device: PairedDevice) => Promise<unknown>
}

/** A device within reach, and how far its pairing is. */
export function NearbyDeviceCard(props: NearbyDeviceCardProps) {
  const { device, state, onPair } = props
  // `back`: the rider kept the device, and goes on where the question began
  const [asking, setAsking] = useState<'no' | 'yes' | 'back'>('no')
  const { tone, word } = stateChips[state.kind]
  const unnamed = device.name === undefined
  const name = device.name ?? 'Unnamed device'
  const isAsking = state.kind === 'paired' && asking === 'yes'
  const focus = useFocusOfSteps(state.kind)
  return (
    <li
      {...focus}
      tabIndex={-1}
      className={classes(styles.card, unnamed && state.kind !== 'paired' && styles.unnamed)}
    >
      <Row gap={3} justify="Between">
        <span className={styles.name} title={name}>
          {name}
        </span>
        <StatusChip tone={tone} {...(state.kind === 'notPaired' ? { mark: '+' } : { role: 'status' })}>
          {word}
        </StatusChip>
      </Row>
      <Detail {...props} />
      {isAsking ? (
        <ForgetQuestion
          name={name}
          forgetting={state.forgetting}
          onKeep={() => setAsking('back')}
          onForget={async () => {
            await props.onForget(state.paired)
            setAsking('back')
          }}
        />
      ) : (
        <Group aria-label={name} className={styles.foot}>
          <SignalBars rssi={device.rssi} />
          {state.kind === 'notPaired' && <Button onClick={onPair}>Pair</Button>}
          {state.kind === 'pairing' && (
            <>
              <Button onClick={props.onCancel}>Cancel</Button>
              <Button loading>Pairing…</Button>
            </>
          )}
          {state.kind === 'failed' && (
            <>
              <Button onClick={props.onDismiss}>Dismiss</Button>
              <Button onClick={onPair}>Try again</Button>
            </>
          )}
          {state.kind === 'paired' && (
            <>
              <Button
                disabled={state.forgetting}
                autoFocus={asking === 'back'}
                onClick={() => setAsking('yes')}
              >
                Forget…
              </Button>
              {props.onDetails && <Button onClick={() => props.onDetails?.(state.paired)}>Details</Button>}
            </>
          )}
        </Group>
      )}
    </li>
  )
}

/** Each step of a pairing has buttons of its own. A rider who pressed one goes on from the card, not from the page's top. */
function useFocusOfSteps(step: NearbyState['kind']) {
  const card = useRef<HTMLLIElement>(null)
  const hadFocus = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step takes the pressed button away
  useEffect(() => {
    if (hadFocus.current && document.activeElement === document.body) {
      card.current?.focus({ preventScroll: true })
    }
  }, [step])
  return {
    ref: card,
    onFocus() {
      hadFocus.current = true
    },
    // a button that goes while it has the focus gives it to nobody
    onBlur({ relatedTarget }: FocusEvent) {
      if (relatedTarget) hadFocus.current = false
    },
  }
}

function Detail({ device, state, detail }: NearbyDeviceCardProps): ReactNode {
  if ('message' in state && state.message) {
    return (
      <p role="alert" className={classes(styles.detail, styles.failed)}>
        {state.message}
      </p>
    )
  }
  return <p className={styles.detail}>{detail ?? ownDetail(device, state)}</p>
}

function ownDetail(device: DiscoveredDevice, state: NearbyState): string {
  if (state.kind === 'paired') return `${capitalize(rolesSummary(state.paired))}. Reconnects on its own.`
  if (device.name === undefined) return `${kindWord(device.kinds)} · id …${device.id.slice(-4)}`
  return kindSummary(device.kinds)
}

function ForgetQuestion(props: {
  readonly name: string
  readonly forgetting: boolean
  readonly onKeep: () => void
  readonly onForget: () => void
}) {
  const question = `Forget ${props.name}?`
  return (
    <Group aria-label={question} className={styles.foot}>
      <span className={styles.question}>{question}</span>
      <Button autoFocus disabled={props.forgetting} onClick={props.onKeep}>
        Keep
      </Button>
      <Button variant="danger" loading={props.forgetting} onClick={props.onForget}>
        Forget
      </Button>
    </Group>
  )
}

function SignalBars({ rssi }: { readonly rssi: number }) {
  const { bars, word } = signalStrength(rssi)
  return (
    <span className={styles.signal}>
      <span className={styles.bars} aria-hidden="true">
        {[1, 2, 3, 4].map((bar) => (
          <span key={bar} className={classes(bar <= bars && styles.lit)} />
        ))}
      </span>
      {word}
    </span>
  )
}
