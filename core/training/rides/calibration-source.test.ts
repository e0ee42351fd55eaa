import { expect, it } from 'vitest'
import type { RideDevice } from '../../contract/records/ride-records.ts'
import { calibrationSourceOf } from './calibration-source.ts'

it('a ride’s power came from its power meter, else from the trainer', () => {
  const strap: RideDevice = { roles: ['heartRate'], name: 'Strap' }
  const trainer: RideDevice = { roles: ['trainer', 'cadence'], name: 'Trainer' }
  const meter: RideDevice = {
    roles: ['power'],
    name: 'Pedals',
    canCalibrate: true,
    calibratedAt: '2026-10-07T10:00:00.000Z',
  }
  expect(calibrationSourceOf([strap, trainer, meter])).toEqual({
    sourceKey: 'Pedals',
    canCalibrate: true,
    calibratedAt: meter.calibratedAt,
  })
  expect(calibrationSourceOf([strap, trainer])).toEqual({ sourceKey: 'Trainer', canCalibrate: false })
  expect(calibrationSourceOf([strap])).toBeUndefined()
})
