import { Fragment, type ReactNode } from 'react'
import type { ControllerButton, PairedDevice } from '#core/devices/records.ts'
import { isPuck } from '#core/devices/roles.ts'
import { BatteryLevel } from '../BatteryLevel.tsx'
import { ButtonGlyph, buttonLabel } from '../ButtonGlyph.tsx'
import { connectionWords } from '../device-words.ts'
import { puckName, puckSide, withMissingPuck } from '../pucks.ts'
import styles from './DeviceFacts.module.css'

interface DeviceFactsProps {
  readonly device: PairedDevice
  /** The device alone, or both pucks of a Click. */
  readonly group: readonly PairedDevice[]
  readonly readings: readonly string[]
  readonly pressed: ControllerButton | undefined
}

const unknown = '—'

export function DeviceFacts({ device, group, readings, pressed }: DeviceFactsProps) {
  const { info } = device
  const waits = device.connection === 'connected' && device.roles.length > 0
  return (
    <dl className={styles.facts}>
      <Fact term="Device">{[info.manufacturer, info.model].filter(Boolean).join(' ') || unknown}</Fact>
      <Fact term="Firmware">{info.firmware || unknown}</Fact>
      {isPuck(device) ? (
        <>
          <PuckRows pucks={group} />
          <Fact term="Last press">
            {pressed ? (
              <>
                <ButtonGlyph button={pressed} /> pressed
              </>
            ) : (
              unknown
            )}
          </Fact>
        </>
      ) : (
        <>
          <Fact term="Battery">
            {info.batteryPercent === undefined ? unknown : <BatteryLevel percent={info.batteryPercent} />}
          </Fact>
          <Fact term="Reading">{readings.join(' · ') || (waits ? 'Waiting for data' : unknown)}</Fact>
        </>
      )}
      <Fact term={group.length > 1 ? 'Ids' : 'Id'}>
        {group.map(({ id }) => (
          <span key={id} className={styles.id}>
            {id}
          </span>
        ))}
      </Fact>
    </dl>
  )
}

function PuckRows({ pucks }: { readonly pucks: readonly PairedDevice[] }) {
  const rows = pucks.map((puck) => (
    <Fact key={puck.id} term={puckName(puckSide(puck))}>
      {joinParts([
        connectionWords[puck.connection],
        puck.info.batteryPercent !== undefined && <BatteryLevel percent={puck.info.batteryPercent} />,
        puck.capabilities.controller?.buttons.map(buttonLabel).join(', '),
      ])}
    </Fact>
  ))
  return withMissingPuck(pucks, rows, (name) => (
    <Fact key="missing" term={name}>
      Not added yet. Press any button on it and it joins by itself.
    </Fact>
  ))
}

function joinParts(parts: readonly ReactNode[]): ReactNode {
  return parts.filter(Boolean).map((part, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts keep their places
    <Fragment key={index}>
      {index > 0 && ' · '}
      {part}
    </Fragment>
  ))
}

function Fact({ term, children }: { readonly term: string; readonly children: ReactNode }) {
  return (
    <div>
      <dt>{term}</dt>
      <dd>{children}</dd>
    </div>
  )
}
