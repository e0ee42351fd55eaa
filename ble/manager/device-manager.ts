import { createSettingsStore } from '#account/database/settings-store.ts'
import type { SqlAccess } from '#account/database/sql-access.ts'
import { instantOf } from '#core/base/days.ts'
import { observable, type ReadableValue, type Unsubscribe } from '#core/base/observable-value.ts'
import { type Scheduler, systemScheduler } from '#core/base/scheduler.ts'
import { createHeldButtons } from '#core/devices/held-buttons.ts'
import type { RideFlags } from '#core/devices/messages.ts'
import type {
  AdapterState,
  ButtonPress,
  ByteLogEntry,
  DeviceCapabilities,
  DeviceRecord,
  DeviceRole,
  DiscoveredDevice,
  LiveFrame,
  PairedDevice,
  PeripheralId,
  TrainerState,
} from '#core/devices/records.ts'
import type { SensorEvent } from '../drivers/sensor-event.ts'
import { errorMessage } from '../error-message.ts'
import { ByteLog, withByteLog } from '../gatt/byte-log.ts'
import type { Transport } from '../transport/transport.ts'
import { adapterNote, bluetoothStateMessage, createAdapterWatch } from './adapter-watch.ts'
import { type Calibration, createCalibration } from './calibration.ts'
import { ConnectTimedOutError, connectFailureReason, createDeviceLinks } from './device-links.ts'
import type { DeviceLog } from './device-log.ts'
import { createDeviceNeeds } from './device-needs.ts'
import { createDeviceRoster } from './device-roster.ts'
import { createDeviceRuntime, type DeviceRuntime } from './device-runtime.ts'
import { createDeviceScan } from './device-scan.ts'
import { type DeviceSettings, defaultDeviceSettings, readDeviceSettings } from './device-settings.ts'
import { createDeviceStore } from './device-store.ts'
import { createLinkWatch } from './link-watch.ts'
import { checkDeviceHint, createPairing } from './pairing.ts'
import { createRoleKeeper } from './role-keeper.ts'
import { SensorBus } from './sensor-bus.ts'
import { createSiblingHunt } from './sibling-hunt.ts'
import { createSimulation, type Simulation } from './simulation.ts'
import { createStallRelease } from './stall-release.ts'
import { TrainerController } from './trainer-controller.ts'
import { createTrainerHandover } from './trainer-handover.ts'
import { isDrivable, noTrainer, trainerStateOf } from './trainer-state.ts'

export interface DeviceManagerOptions {
  readonly db: SqlAccess
  readonly transport: Transport
  readonly scheduler?: Scheduler
  readonly now?: () => number
  /** Bluetooth is not looked at before something needs it: the first look may ask the rider for permission. */
  readonly adapterOnDemand?: boolean
  readonly stallReleaseShipped?: boolean
  readonly log?: DeviceLog
}

/** Owns the rider's devices: finds them, keeps them connected, hears and drives them. */
export interface DeviceManager extends Simulation {
  readonly adapterState: ReadableValue<AdapterState>
  readonly scanning: ReadableValue<boolean>
  readonly discovered: ReadableValue<readonly DiscoveredDevice[]>
  readonly paired: ReadableValue<readonly PairedDevice[]>
  readonly trainer: ReadableValue<TrainerState>
  readonly frame: ReadableValue<LiveFrame | undefined>
  readonly control: Pick<TrainerController, 'setErgTarget' | 'setResistance' | 'stop'>
  readonly calibration: Calibration
  onButton(listener: (press: ButtonPress) => void): Unsubscribe

  start(): Promise<void>
  /** Lets go of every device. */
  dispose(): Promise<void>
  startScan(): void
  stopScan(): void
  pair(id: PeripheralId): Promise<void>
  cancelPair(id: PeripheralId): Promise<void>
  forget(id: PeripheralId): Promise<void>
  reconnect(id: PeripheralId): Promise<void>
  setRole(id: PeripheralId, role: DeviceRole, enabled: boolean): Promise<void>
  setRideActive(active: boolean, flags?: RideFlags): void
  setDevicesOpen(open: boolean): void
  systemSleep(): void
  systemWake(): void
  setStallRelease(answer: boolean): Promise<void>
  readByteLog(): readonly ByteLogEntry[]
}

const lostControlNote = 'Another app took over the Click. Quit Zwift or Zwift Companion, then press a button.'
const silentNote = "Hasn't been heard from for a while. Press any button on the Click to wake it."

export function createDeviceManager({
  db,
  transport,
  scheduler = systemScheduler,
  now = Date.now,
  adapterOnDemand = false,
  stallReleaseShipped = false,
  log = (message, data) => console.warn(`[devices] ${message}`, data),
}: DeviceManagerOptions): DeviceManager {
  const store = createDeviceStore(db, log)
  const settings = createSettingsStore(db, { now: () => instantOf(now()) })
  const byteLog = new ByteLog({ now })
  const trainerState = observable(noTrainer)
  const bus = new SensorBus({ scheduler, now })
  const buttons = createHeldButtons(now, (error) =>
    log('a button listener threw', { error: errorMessage(error) }),
  )

  const readSettings = async (): Promise<DeviceSettings> => {
    try {
      return await readDeviceSettings(settings)
    } catch (error) {
      log('could not read settings; using defaults', { error: errorMessage(error) })
      return defaultDeviceSettings
    }
  }
  const refreshTrainer = () => {
    const holderId = roles.holderId('trainerControl')
    const next = trainerStateOf({ holderId, holder: roster.find(holderId), controller, stalls })
    if (JSON.stringify(next) !== JSON.stringify(trainerState.get())) trainerState.set(next)
  }
  const updateBus = () => {
    if (roster.all().some(({ connection, state }) => connection && state === 'connected')) bus.start()
    else bus.stop()
  }

  const roster = createDeviceRoster({ store, now, log, onPublished: refreshTrainer })
  const adapter = createAdapterWatch({
    transport,
    onDemand: adapterOnDemand,
    onChange: (state) => followAdapter(state),
  })
  const scan = createDeviceScan({ transport, adapter, scheduler, onSeen: (device) => pairSibling(device) })
  const hunt = createSiblingHunt({
    roster,
    scan,
    scheduler,
    canScan: () => adapter.isOn && !needs.isHeldOff,
  })
  const links = createDeviceLinks({
    transport,
    adapter,
    roster,
    scheduler,
    now,
    log,
    wrapConnection: (connection) => withByteLog(connection, byteLog),
    readSettings,
    isHeldOff: () => needs.isHeldOff,
    onEvent: (runtime, event) => followEvent(runtime, event),
    onConnected: (runtime, before) => settleIn(runtime, before),
    onLost: (runtime) => watch.lost(runtime),
    onRetry: () => needs.keepForNow(),
    onTornDown(runtime) {
      bus.clearDevice(runtime.id)
      buttons.releaseAll(runtime.id)
      updateBus()
      refreshTrainer()
    },
  })
  const pairing = createPairing({
    adapter,
    scan,
    links,
    store,
    now,
    log,
    onPaired(runtime) {
      roster.add(runtime)
      rosterChanged()
      if (!runtime.connection) links.retryLater(runtime, new Error('Lost connection'))
    },
  })
  const calibration = createCalibration({ roster, now, onActivity: () => needs.noteActivity() })
  const needs = createDeviceNeeds({
    roster,
    links,
    adapter,
    scan,
    hunt,
    scheduler,
    log,
    isInUse: () => calibration.isRunning || pairing.isUnderWay,
  })

  const stalls = createStallRelease({
    settings,
    shipped: stallReleaseShipped,
    log,
    onChange() {
      controller.stallReleaseChanged()
      refreshTrainer()
    },
  })
  const controller = new TrainerController({
    scheduler,
    now,
    current() {
      const runtime = roles.holder('trainerControl')
      const driver = runtime?.driverSet?.trainer
      return driver && isDrivable(runtime) ? { name: runtime.record.name, driver } : undefined
    },
    hasTrainerAssigned: () => roles.holderId('trainerControl') !== undefined,
    frame: () => bus.frame.get(),
    stallRelease: () => stalls.mode,
    onChange: refreshTrainer,
    onStall: stalls.stalled,
    onStallRelease: stalls.released,
    onStallError: (error) =>
      log('the stall release could not reach the trainer', { error: errorMessage(error) }),
    onEmulationError: (error) =>
      log('could not update the emulated resistance', { error: errorMessage(error) }),
  })
  const handover = createTrainerHandover({
    roster,
    controller,
    holder: () => roles.holder('trainerControl'),
    log,
    onChange: refreshTrainer,
  })
  const roles = createRoleKeeper({
    roster,
    settings,
    onAssigned(holders, before) {
      bus.setHolders(holders)
      if (before.controller && before.controller !== holders.controller) buttons.releaseAll(before.controller)
      if (before.trainerControl !== holders.trainerControl) {
        handover.handOver(roster.find(before.trainerControl), roster.find(holders.trainerControl))
      }
      refreshTrainer()
    },
  })
  const watch = createLinkWatch({
    roster,
    links,
    scheduler,
    now,
    log,
    isRiding: () => needs.isRiding && !needs.isAsleep,
    trainer: () => roles.holder('trainerControl'),
  })

  const rosterChanged = () => {
    roles.assign({ save: true })
    roster.publish()
    updateBus()
    hunt.restart()
  }

  const followAdapter = (state: AdapterState) => {
    scan.adapterChanged(state)
    if (state === 'poweredOn') {
      if (needs.isHeldOff) return
      for (const runtime of roster.all()) links.startAfresh(runtime)
      needs.connectAll()
      return
    }
    hunt.stop()
    for (const runtime of roster.all()) {
      links.cancelRetry(runtime)
      if (runtime.driverSet) void links.tearDown(runtime, { disconnect: false })
      const isResting = runtime.state === 'idle' || runtime.state === 'disconnected'
      if (!isResting) roster.setState(runtime, 'disconnected', adapterNote(state))
    }
  }

  const settleIn = (runtime: DeviceRuntime, before: DeviceCapabilities) => {
    needs.keepForNow()
    if (!roster.has(runtime)) return
    updateBus()
    if (JSON.stringify(before) !== JSON.stringify(runtime.record.capabilities)) {
      roles.assign({ save: true })
      roster.publish()
    }
    void roster.save(runtime)
    void handover.restore(runtime)
  }

  const followEvent = (runtime: DeviceRuntime, event: SensorEvent) => {
    watch.hear(runtime, event)
    switch (event.type) {
      case 'button':
        if (event.action === 'down') hunt.buttonPressed(event.button)
        if (roles.holder('controller') === runtime)
          buttons.press({ deviceId: runtime.id, button: event.button, action: event.action, at: now() })
        return
      case 'battery':
        if (runtime.info.batteryPercent === event.percent) return
        runtime.info = { ...runtime.info, batteryPercent: event.percent }
        roster.publish()
        return
      case 'controller':
        if (runtime.state === 'connected') {
          const { lostControl, silent } = event.status
          roster.setState(
            runtime,
            'connected',
            lostControl ? lostControlNote : silent ? silentNote : undefined,
          )
        }
        return
      case 'trainer':
        runtime.trainerStatus = event.status
        refreshTrainer()
        return
      default:
        bus.ingest(runtime.id, event)
    }
  }

  const pairSibling = ({ id, side }: DiscoveredDevice) => {
    if (!side || side !== hunt.missingSide || roster.find(id) || pairing.has(id)) return
    pairing
      .pair(id)
      .catch((error: unknown) =>
        log('could not add the other Click puck', { id, error: errorMessage(error) }),
      )
  }

  const loadDevices = async (): Promise<readonly DeviceRecord[]> => {
    try {
      return await store.list()
    } catch (error) {
      log('could not load the remembered devices', { error: errorMessage(error) })
      return []
    }
  }

  const start = async () => {
    watch.start()
    const { roleChoices, stallRelease } = await readSettings()
    roles.setChoices(roleChoices)
    stalls.setAnswer(stallRelease)
    const records = await loadDevices()
    needs.start()
    for (const record of records) {
      roster.add(createDeviceRuntime(withoutSide(record), needs.areWanted ? 'disconnected' : 'idle'))
    }
    roles.assign({ save: false })
    roster.publish()
    if (records.length > 0) adapter.wake()
    if (needs.areWanted && adapter.isOn) needs.connectAll()
  }

  const reconnect = async (id: PeripheralId) => {
    const runtime = roster.get(id)
    if (runtime.state === 'connected') return
    if (!adapter.isOn) throw new Error(bluetoothStateMessage(adapter.state.get()))
    needs.noteActivity()
    links.startAfresh(runtime)
    try {
      await links.connect(runtime)
    } catch (error) {
      links.retryLater(runtime, error)
      const hint = error instanceof ConnectTimedOutError ? ` ${checkDeviceHint}` : ''
      throw new Error(`${connectFailureReason(error)}.${hint}`)
    }
  }

  return {
    adapterState: adapter.state,
    scanning: scan.scanning,
    discovered: scan.discovered,
    paired: roster.paired,
    trainer: trainerState,
    ...createSimulation(transport, scheduler, roster),
    frame: bus.frame,
    control: controller,
    calibration,
    onButton: buttons.on,
    startScan: scan.start,
    stopScan: scan.stop,
    start,
    reconnect,
    async pair(id) {
      if (roster.find(id)) return reconnect(id)
      needs.noteActivity()
      await pairing.pair(id)
    },
    cancelPair: pairing.cancel,
    async forget(id) {
      const runtime = roster.get(id)
      try {
        await store.remove(id)
      } catch (error) {
        throw new Error(`Could not forget "${runtime.record.name}": ${errorMessage(error)}`)
      }
      runtime.removed = true
      links.startAfresh(runtime)
      roster.remove(runtime)
      const linkDown = links.tearDown(runtime, { disconnect: true })
      try {
        await roles.forget(id)
      } catch (error) {
        log('could not save role choices after forgetting a device', { id, error: errorMessage(error) })
      }
      rosterChanged()
      await linkDown
    },
    setRole: async (id, role, enabled) => roles.choose(roster.get(id), role, enabled),
    setRideActive(active, flags = {}) {
      stalls.setRide(flags)
      if (!active) watch.rideEnded()
      else if (!needs.isRiding) stalls.rideStarted()
      needs.setRiding(active)
    },
    setDevicesOpen: needs.setDevicesOpen,
    systemSleep: needs.sleep,
    systemWake: needs.wake,
    setStallRelease: stalls.answer,
    readByteLog: () => byteLog.entries(),
    async dispose() {
      hunt.stop()
      needs.dispose()
      watch.dispose()
      scan.dispose()
      adapter.dispose()
      const runtimes = roster.all()
      for (const runtime of runtimes) {
        runtime.removed = true
        links.startAfresh(runtime)
      }
      await Promise.all([
        pairing.cancelAll(),
        ...runtimes.map((runtime) => links.tearDown(runtime, { disconnect: true })),
      ])
      bus.stop()
    },
  }
}

/** A controller's two pucks are told apart by their side, not by their name. */
function withoutSide(record: DeviceRecord): DeviceRecord {
  const isPuck = record.capabilities.drivers.includes('zwiftClick')
  return isPuck ? { ...record, name: record.name.replace(/ \((left|right)\)$/, '') } : record
}
