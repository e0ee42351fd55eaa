import { expect, it } from 'vitest'
import { calibrationCheckFor, devicesByRole, isCalibrationRole, rolesSummary } from './device-roles.ts'
import type { DriverKind, PairedDevice } from './records.ts'

const device = (
  id: string,
  kind: PairedDevice['kinds'][number],
  drivers: readonly DriverKind[],
  more: Partial<PairedDevice> = {},
): PairedDevice => ({
  id,
  name: id,
  kinds: [kind],
  capabilities: { drivers },
  info: {},
  roles: [],
  connection: 'connected',
  ...more,
})
const powerTarget = {
  powerTarget: true,
  resistanceTarget: true,
  spinDown: true,
  reportsPower: true,
  reportsCadence: true,
}
const trainer = device('trainer', 'trainer', ['ftms'], {
  capabilities: { drivers: ['ftms'], trainer: powerTarget },
  roles: ['trainerControl', 'powerSource'],
})

it('calibrates each device where it does its work', () => {
  const plainTrainer = device('plain', 'trainer', ['ftms'])
  const powerMeter = device('pedals', 'powerMeter', ['cps'])
  const strap = device('strap', 'heartRate', ['hrs'])
  const rolesOf = (candidate: PairedDevice) =>
    (['trainerControl', 'powerSource', 'hrSource'] as const).filter((role) =>
      isCalibrationRole(candidate, role),
    )
  expect([trainer, plainTrainer, powerMeter, strap].map(rolesOf)).toEqual([
    ['trainerControl'],
    ['powerSource'],
    ['powerSource'],
    [],
  ])
})

it('says what a device supplies, and who holds a role', () => {
  expect(rolesSummary(trainer)).toBe('supplies Power, Trainer control')
  expect(rolesSummary({ ...trainer, roles: [] })).toBe('not in use')
  const later = { ...trainer, id: 'later', roles: ['powerSource'] as const }
  const byRole = devicesByRole([trainer, later])
  expect([byRole.get('powerSource')?.id, byRole.get('trainerControl')?.id]).toEqual(['later', 'trainer'])
})

it('asks for a calibration every thirty days', () => {
  const now = Date.UTC(2026, 9, 31)
  const answer = (supportsSpinDown: boolean, calibratedAt?: string) =>
    calibrationCheckFor({ supportsSpinDown, ...(calibratedAt ? { calibratedAt } : {}) }, now)
  expect([answer(false), answer(true)]).toEqual(['passed', 'ask'])
  expect(answer(true, '2026-10-01T00:00:00.000Z')).toBe('passed')
  expect(answer(true, '2026-09-30T23:59:59.999Z')).toBe('ask')
})
