import type { Cancel } from '#core/base/scheduler.ts'
import { type ControllerButton, controllerButtons } from '#core/devices/records.ts'
import { GattUuid } from '#core/devices/uuids.ts'
import { errorMessage } from '../error-message.ts'
import { parseOrWarn } from '../gatt/byte-reader.ts'
import { toHex } from '../gatt/byte-text.ts'
import { charRef, findCharacteristic } from '../gatt/characteristics.ts'
import {
  type ControllerFrame,
  greetingFrame,
  keepAliveFrame,
  parseZwiftFrame,
  ZwiftUuid,
} from '../gatt/controller-frames.ts'
import type { CharacteristicRef, GattConnection, ServiceDescription } from '../transport/transport.ts'
import type { SetupScope } from './driver-session.ts'
import { type DriverOptions, GattDriver } from './gatt-driver.ts'
import type { ControllerStatus } from './sensor-event.ts'

interface ZwiftClickDriverOptions extends DriverOptions {
  /** Null sends none. */
  readonly greeting?: Uint8Array | null
  readonly greetingTimeoutMs?: number
  /** 0 sends none, and then silence is not watched for either. */
  readonly keepAliveMs?: number
  readonly silentAfterMs?: number
}

interface ControllerChannels {
  readonly async: CharacteristicRef
  readonly syncRx?: CharacteristicRef
  readonly syncRxWithResponse: boolean
  readonly syncTx?: CharacteristicRef
}

const words = {
  driver: 'Zwift Click driver',
  linkLost: 'The Bluetooth connection to the Zwift Click was lost.',
}

const initialStatus: ControllerStatus = { handshake: 'pending', silent: false, lostControl: false }
/** Some controllers talk a lot that nobody outside understands. */
const vendorWarnings = 10

export class ZwiftClickDriver extends GattDriver {
  readonly kind = 'zwiftClick'
  readonly #greeting: Uint8Array | null
  readonly #greetingTimeoutMs: number
  readonly #keepAliveMs: number
  readonly #silentAfterMs: number
  #status = initialStatus
  #held: readonly ControllerButton[] = []
  #vendorFrames = 0
  readonly #warnedOpcodes = new Set<number>()
  #cancelSilence: Cancel | undefined
  #watchesSilence = false

  constructor(connection: GattConnection, options: ZwiftClickDriverOptions = {}) {
    super(connection, words, options)
    this.#greeting = options.greeting === undefined ? greetingFrame : options.greeting
    this.#greetingTimeoutMs = options.greetingTimeoutMs ?? 3000
    this.#keepAliveMs = options.keepAliveMs ?? 0
    this.#silentAfterMs = options.silentAfterMs ?? 45_000
  }

  get greets(): boolean {
    return this.#greeting !== null
  }

  get status(): ControllerStatus {
    return { ...this.#status }
  }

  protected async setUp(scope: SetupScope): Promise<void> {
    const services = await this.discover(scope)
    const channels = findControllerChannels(services)
    if (!channels) throw new Error('This device does not offer the Zwift controller service.')
    this.#status = initialStatus
    this.#held = []
    this.#vendorFrames = 0
    this.#warnedOpcodes.clear()
    this.watchLink(scope)
    await scope.subscribe(this.connection, channels.async, (bytes) => this.#receive(bytes))
    if (channels.syncTx) {
      await scope.subscribe(this.connection, channels.syncTx, (bytes) => this.#receive(bytes))
    } else {
      this.warn('The Zwift Click offers no reply channel; continuing without it.')
    }
    await this.#followBattery(scope, services)
    await this.#greet(scope, channels)
    if (this.#keepAliveMs > 0 && channels.syncRx) this.#keepAlive(scope, channels)
  }

  protected letGo(): void {
    this.#watchesSilence = false
    this.#cancelSilence?.()
    this.#cancelSilence = undefined
  }

  async #followBattery(scope: SetupScope, services: readonly ServiceDescription[]): Promise<void> {
    const { Battery, BatteryLevel } = GattUuid
    if (!findCharacteristic(services, Battery, BatteryLevel)?.properties.includes('notify')) return
    try {
      await scope.subscribe(this.connection, charRef(Battery, BatteryLevel), ([percent]) => {
        if (percent !== undefined && percent <= 100) this.#emitBattery(percent)
      })
    } catch (error) {
      scope.check()
      this.warn(`Could not follow the Zwift Click’s battery level: ${errorMessage(error)}`)
    }
  }

  async #greet(scope: SetupScope, channels: ControllerChannels): Promise<void> {
    if (!this.#greeting) return
    if (!channels.syncRx) {
      this.warn('The Zwift Click has no command channel, so it was not greeted.')
      this.#update({ handshake: 'unanswered' })
      return
    }
    await scope.wait(this.connection.write(channels.syncRx, this.#greeting, channels.syncRxWithResponse))
    scope.track(
      this.scheduler.after(this.#greetingTimeoutMs, () => {
        if (this.#status.handshake !== 'pending') return
        this.warn('The Zwift Click did not answer the greeting; continuing.')
        this.#update({ handshake: 'unanswered' })
      }),
    )
  }

  #keepAlive(scope: SetupScope, { syncRx, syncRxWithResponse }: ControllerChannels): void {
    if (!syncRx) return
    scope.track(
      this.scheduler.every(this.#keepAliveMs, () => {
        this.connection
          .write(syncRx, keepAliveFrame, syncRxWithResponse)
          .catch((error: unknown) =>
            this.warn(`Keep-alive to the Zwift Click failed: ${errorMessage(error)}`),
          )
      }),
    )
    this.#watchesSilence = true
    this.#heard()
  }

  #heard(): void {
    if (this.#watchesSilence) {
      this.#cancelSilence?.()
      this.#cancelSilence = this.scheduler.after(this.#silentAfterMs, () => this.#update({ silent: true }))
    }
    if (this.#status.silent) this.#update({ silent: false })
  }

  #receive(bytes: Uint8Array): void {
    if (this.session.stopped) return
    this.#heard()
    const frame = parseOrWarn(parseZwiftFrame, bytes, this.warn)
    if (frame) this.#handle(frame)
  }

  #handle(frame: ControllerFrame): void {
    switch (frame.type) {
      case 'buttons':
        this.#press(frame.pressed)
        return
      case 'rideOn':
        this.#update({ handshake: 'answered' })
        return
      case 'battery':
        this.#emitBattery(frame.percent)
        return
      case 'lostControl':
        this.#update({ lostControl: true })
        return
      case 'vendor':
        this.#vendorFrames += 1
        if (this.#vendorFrames <= vendorWarnings) {
          this.warn(`The Zwift Click sent a vendor message (ff ${toHex(frame.body)}); ignored.`)
        }
        return
      case 'unknown': {
        if (this.#warnedOpcodes.has(frame.opcode)) return
        this.#warnedOpcodes.add(frame.opcode)
        const opcode = toHex(Uint8Array.of(frame.opcode))
        this.warn(`The Zwift Click sent opcode 0x${opcode} (${opcode} ${toHex(frame.body)}); ignored.`)
        return
      }
      case 'idle':
      case 'getResponse':
        return
    }
  }

  #press(pressed: readonly ControllerButton[]): void {
    const held = this.#held
    this.#held = pressed
    for (const button of controllerButtons) {
      if (held.includes(button) && !pressed.includes(button)) {
        this.emit({ type: 'button', source: 'zwiftClick', button, action: 'up' })
      }
    }
    for (const button of pressed) {
      if (!held.includes(button)) {
        this.emit({ type: 'button', source: 'zwiftClick', button, action: 'down' })
      }
    }
  }

  #emitBattery(percent: number): void {
    this.emit({ type: 'battery', source: 'zwiftClick', percent })
  }

  #update(change: Partial<ControllerStatus>): void {
    const status = { ...this.#status, ...change }
    const changed =
      status.handshake !== this.#status.handshake ||
      status.silent !== this.#status.silent ||
      status.lostControl !== this.#status.lostControl
    this.#status = status
    if (changed) this.emit({ type: 'controller', source: 'zwiftClick', status: this.status })
  }
}

function findControllerChannels(services: readonly ServiceDescription[]): ControllerChannels | undefined {
  for (const service of [ZwiftUuid.Service, ZwiftUuid.LegacyService]) {
    if (!findCharacteristic(services, service, ZwiftUuid.Async)) continue
    const rx = findCharacteristic(services, service, ZwiftUuid.SyncRx)
    const tx = findCharacteristic(services, service, ZwiftUuid.SyncTx)
    const txSpeaks = tx?.properties.some((property) => property === 'notify' || property === 'indicate')
    return {
      async: charRef(service, ZwiftUuid.Async),
      ...(rx ? { syncRx: charRef(service, ZwiftUuid.SyncRx) } : {}),
      syncRxWithResponse: !rx?.properties.includes('writeWithoutResponse'),
      ...(txSpeaks ? { syncTx: charRef(service, ZwiftUuid.SyncTx) } : {}),
    }
  }
  return undefined
}
