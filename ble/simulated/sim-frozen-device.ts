import { GattUuid } from '#core/devices/uuids.ts'
import type { ServiceDescription } from '../transport/transport.ts'
import { SimDevice } from './sim-device.ts'

/** Advertises, and never answers a connect. */
export class SimFrozenDevice extends SimDevice {
  override readonly rssi = -80
  override readonly connectHangs = true

  constructor() {
    super('sim-frozen', 'Sim Frozen')
  }

  get advertisedServices(): readonly string[] {
    return [GattUuid.CyclingPower]
  }

  protected get services(): readonly ServiceDescription[] {
    return []
  }
}
