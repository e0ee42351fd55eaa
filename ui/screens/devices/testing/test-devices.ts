import type { ControllerSide, PairedDevice } from '#core/devices/records.ts'

/** Devices of a test's rider, all connected. */
export function trainerDevice(changes: Partial<PairedDevice> = {}): PairedDevice {
  return {
    id: 'trainer',
    name: 'Kestrel',
    kinds: ['trainer'],
    capabilities: {
      drivers: ['ftms'],
      trainer: {
        powerTarget: true,
        resistanceTarget: true,
        spinDown: true,
        reportsPower: true,
        reportsCadence: true,
      },
    },
    info: {},
    roles: ['trainerControl', 'powerSource', 'cadenceSource', 'speedSource'],
    connection: 'connected',
    ...changes,
  }
}

export function strapDevice(changes: Partial<PairedDevice> = {}): PairedDevice {
  return {
    id: 'strap',
    name: 'Belt',
    kinds: ['heartRate'],
    capabilities: { drivers: ['hrs'] },
    info: {},
    roles: ['hrSource'],
    connection: 'connected',
    ...changes,
  }
}

export function puckDevice(side: ControllerSide, changes: Partial<PairedDevice> = {}): PairedDevice {
  return {
    id: side,
    name: 'Zwift Click',
    kinds: ['controller'],
    capabilities: { drivers: ['zwiftClick'], controller: { side, buttons: [] } },
    info: {},
    roles: side === 'right' ? ['controller'] : [],
    connection: 'connected',
    ...changes,
  }
}
