import { useId, useRef, useState } from 'react'
import { Button } from '../../kit/Button.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Screen } from '../../kit/Screen.tsx'
import { useDevicesOpen } from '../../parts/services/use-devices.ts'
import { useRidingPlatform } from '../../parts/services/use-platform.tsx'
import { SimPedals } from '../../parts/simulated/SimPedals.tsx'
import { SimulatedBadge } from '../../parts/simulated/SimulatedBadge.tsx'
import { BluetoothBanner } from './BluetoothBanner.tsx'
import { isUsableAdapter } from './bluetooth-texts.ts'
import { type DeviceDialog, DeviceDialogs } from './DeviceDialogs.tsx'
import styles from './DevicesScreen.module.css'
import { usePairing } from './pairing/use-pairing.ts'
import { puckHint } from './pucks.ts'
import { RoleTile } from './RoleTile.tsx'
import { roleTiles, type Tile, tileKey } from './role-tiles.ts'
import { useDeviceActions } from './use-device-actions.ts'
import { usePressedButton } from './use-pressed-button.ts'

/** Who supplies each kind of ride data, and everything that can be done about it. */
export function DevicesScreen({ inDialog = false }: { readonly inDialog?: boolean }) {
  useDevicesOpen()
  const { devices, info } = useRidingPlatform()
  const adapter = useObservableValue(devices.adapterState)
  const paired = useObservableValue(devices.paired)
  const isKnown = useObservableValue(devices.isPairedKnown)
  const frame = useObservableValue(devices.frame)
  const trainer = useObservableValue(devices.trainer)
  const pressed = usePressedButton()
  const pairing = usePairing()
  const actions = useDeviceActions(paired)
  const [dialog, open] = useState<DeviceDialog>()
  const titleId = useId()
  const title = useRef<HTMLHeadingElement>(null)
  const addButton = useRef<HTMLButtonElement>(null)

  const isUsable = isUsableAdapter(adapter)
  const openScan = () => {
    pairing.startScan()
    open({ name: 'scan' })
  }
  const onAdd = isUsable ? { onAdd: openScan } : {}

  const add = (
    <Button
      ref={addButton}
      variant="primary"
      aria-label="Add devices"
      disabled={!isUsable}
      className={styles.add}
      onClick={openScan}
    >
      Add
    </Button>
  )
  // a service that never came up says nothing of the rider's devices, and neither does this screen
  const tiles = isKnown ? roleTiles(paired, frame, trainer) : []
  const content = (
    <>
      <BluetoothBanner state={adapter} info={info} />
      {isKnown && paired.length === 0 && isUsable && (
        <p className={styles.lead}>
          Nothing paired yet. Press Add, then pair your trainer and any sensors. Once paired they reconnect on
          their own.
        </p>
      )}
      <ul aria-label="Ride data" className={styles.tiles}>
        {tiles.map((tile) => (
          <RoleTile
            key={tileKey(tile)}
            tile={tile}
            {...onAdd}
            {...hintOf(tile)}
            {...(pressed ? { pressed } : {})}
            busy={tile.kind !== 'unused' && actions.isRoleChanging(tile.role)}
            onDetails={({ id }) => open({ name: 'details', deviceId: id, fromScan: false })}
            onChange={(role) => open({ name: 'change', role })}
            onUseFor={({ id }) => open({ name: 'useFor', deviceId: id })}
            onCalibrate={({ id }) => open({ name: 'calibrate', deviceId: id })}
          />
        ))}
      </ul>
      <div className={styles.pedals}>
        <SimPedals />
      </div>
      <DeviceDialogs
        dialog={dialog}
        onOpen={open}
        paired={paired}
        frame={frame}
        trainer={trainer}
        pressed={pressed}
        pairing={pairing}
        actions={actions}
        {...onAdd}
        fallbackFocus={inDialog ? addButton : title}
      />
    </>
  )
  if (inDialog) {
    return (
      <div className={styles.inDialog}>
        {add}
        {content}
      </div>
    )
  }
  return (
    <Screen
      titleId={titleId}
      title="Devices"
      titleRef={title}
      actions={
        <>
          <SimulatedBadge />
          {add}
        </>
      }
    >
      {content}
    </Screen>
  )
}

function hintOf(tile: Tile): { readonly hint?: string } {
  if (tile.kind !== 'role' || tile.role !== 'controller') return {}
  const hint = puckHint([tile.holder, ...(tile.companions ?? [])])
  return hint ? { hint } : {}
}
