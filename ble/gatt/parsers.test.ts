/*
 * Checks the parsers and encoders against frames written out in hex, and then feeds the parsers
 * random bytes. One record of parsers by name serves both: the table looks them up by name, and
 * the random run goes through all of them in turn. The rule behind these tests is that malformed
 * data may fail only with a ParseError, because parseOrWarn is expected to turn that into a
 * warning.
 */
import { expect, it } from 'vitest'
import { GattUuid, normalizeUuid } from '#core/devices/uuids.ts'
import { seededRandom } from '#core/workouts/seeded-random.ts'
import { ByteReader, ParseError, parseOrWarn } from './byte-reader.ts'
import { bitmapFromPressed, buttonsFrame, parseZwiftFrame } from './controller-frames.ts'
import { parseCpsControlPointResponse, parseCyclingPowerMeasurement } from './cycling-power.ts'
import {
  encodeSetTargetPower,
  encodeSetTargetResistance,
  parseControlPointResponse,
} from './ftms-control-point.ts'
import {
  parseFitnessMachineFeature,
  parseSupportedPowerRange,
  parseSupportedResistanceRange,
} from './ftms-features.ts'
import { parseFitnessMachineStatus, parseSpinDownTargetSpeed } from './ftms-status.ts'
import { parseBodySensorLocation, parseHeartRateMeasurement } from './heart-rate.ts'
import { parseIndoorBikeData } from './indoor-bike-data.ts'
import { readFields, readVarint, writeVarint } from './message-fields.ts'
import { parseCscMeasurement } from './speed-cadence.ts'

/**
 * Blank parts are filtered out, so an empty text gives an empty frame and not a byte made from
 * NaN.
 */
const bytes = (text: string) =>
  Uint8Array.from(text.split(' ').filter(Boolean), (digits) => Number.parseInt(digits, 16))

it('a UUID is the same in every form it comes in', () => {
  // Covers a prefix, both cases, outer spaces, and the four-digit, eight-digit and full forms.
  for (const form of ['0x2A37', '2a37', ' 00002A37-0000-1000-8000-00805F9B34FB ', '00002a37']) {
    expect(normalizeUuid(form)).toBe(GattUuid.HeartRateMeasurement)
  }
  expect(() => normalizeUuid('2ag7')).toThrow('Invalid UUID: 2ag7')
  expect(() => normalizeUuid('2a3')).toThrow('Invalid UUID length: 2a3')
})

/**
 * A parser added here also takes part in the random run, without a row in the table.
 */
const parsers: Readonly<Record<string, (value: Uint8Array) => unknown>> = {
  parseIndoorBikeData,
  parseFitnessMachineStatus,
  parseFitnessMachineFeature,
  parseSupportedPowerRange,
  parseSupportedResistanceRange,
  parseControlPointResponse,
  parseSpinDownTargetSpeed,
  parseCyclingPowerMeasurement,
  parseCpsControlPointResponse,
  parseCscMeasurement,
  parseHeartRateMeasurement,
  parseBodySensorLocation,
  parseZwiftFrame,
}

// Each row holds a parser name, a frame and the expected result. Flags are little-endian: 44 00
// sets bits 2 and 6, so cadence and power follow the speed. In ba 1f bits 0, 2 and 6 are clear,
// which leaves out cadence and power but keeps the speed; its energy fields have all bits set,
// hence the empty object. In the power row 21 01 sets bits 0, 5 and 8: balance, crank and angles.
// In the heart rate row 16 gives contact status 3 and announces intervals.
it.each([
  [
    'parseIndoorBikeData',
    '44 00 c4 09 b4 00 fa 00',
    { moreData: false, speedKph: 25, cadenceRpm: 90, powerWatts: 250 },
  ],
  ['parseIndoorBikeData', '41 00 f6 ff', { moreData: true, powerWatts: -10 }],
  [
    'parseIndoorBikeData',
    'ba 1f 10 27 64 00 a0 00 01 02 03 05 00 96 00 ff ff ff ff ff 8c 20 3c 00 0a 00',
    {
      moreData: false,
      speedKph: 100,
      averageSpeedKph: 1,
      averageCadenceRpm: 80,
      totalDistanceM: 0x030201,
      resistanceLevel: 5,
      averagePowerWatts: 150,
      expendedEnergy: {},
      heartRateBpm: 140,
      metabolicEquivalent: 3.2,
      elapsedTimeS: 60,
      remainingTimeS: 10,
    },
  ],
  ['parseFitnessMachineStatus', '08 fa 00', { type: 'targetPowerChanged', watts: 250 }],
  [
    'parseFitnessMachineStatus',
    '14 01 b8 0b 80 0c',
    { type: 'spinDown', status: 'requested', targetSpeedKph: { min: 30, max: 32 } },
  ],
  ['parseFitnessMachineStatus', '14 07', { type: 'unknown', opcode: 0x14, data: bytes('07') }],
  ['parseControlPointResponse', '80 05 01 aa', { requestOpcode: 5, result: 1, parameters: bytes('aa') }],
  ['parseControlPointResponse', '05 01', undefined],
  [
    'parseCyclingPowerMeasurement',
    '21 01 c8 00 64 05 00 00 04 ff 0f 00',
    {
      powerWatts: 200,
      offsetCompensated: false,
      pedalPowerBalancePercent: 50,
      pedalPowerBalanceReference: 'unknown',
      crank: { cumulativeRevolutions: 5, lastEventTime: 1024 },
      extremeAnglesDegrees: { max: 0xfff, min: 0 },
    },
  ],
  ['parseCpsControlPointResponse', '20 0c 01 00 02', { requestOpcode: 12, result: 1, offset: 512 }],
  ['parseHeartRateMeasurement', '16 48 00 04', { bpm: 72, contact: true, rrIntervalsMs: [1000] }],
  ['parseHeartRateMeasurement', '05 2c 01', { bpm: 300, contact: false }],
  ['parseZwiftFrame', '23 08 fe ff ff ff 0f', { type: 'buttons', bitmap: 0xfffffffe, pressed: ['left'] }],
  ['parseZwiftFrame', '19 00 56', { type: 'battery', percent: 86 }],
  ['parseZwiftFrame', '52 69 64', { type: 'unknown', opcode: 0x52, body: bytes('69 64') }],
])('%s reads %s', (name, frame, result) => {
  // toEqual treats a property set to undefined like an absent one, so the rows list only the
  // values that are there.
  expect(parsers[name]?.(bytes(frame))).toEqual(result)
})

it('what is cut off or senseless fails with a parse error that names it', () => {
  const reader = new ByteReader(bytes('01 02 03'), 'Label')
  // Takes two of the three bytes, so the next read needs two at offset 2 and finds one.
  reader.uint16()
  expect(() => reader.uint16()).toThrow(
    new ParseError('Label: truncated (needed 2 byte(s) at offset 2, 1 left of 3)'),
  )
  const warnings: string[] = []
  // 10 is the key of field 2 and 65 is 101, one more than a percentage can be. The frame itself is
  // well formed, so this reaches the range check and not the field reader.
  expect(parseOrWarn(parseZwiftFrame, bytes('19 10 65'), (text) => warnings.push(text))).toBeUndefined()
  expect(warnings).toEqual(['Ignoring malformed data. battery frame says 101 %'])
  // The first four bytes add up to 2 ** 28 - 1 and the fifth adds 127 * 2 ** 28. It ends properly
  // within five bytes, so only the size is wrong.
  expect(() => readVarint(bytes('ff ff ff ff 7f'), 0)).toThrow('varint at offset 0 exceeds 32 bits')
  // 12 announces bytes for field 2 and 05 their length, but only one byte is left.
  expect(() => readFields(bytes('12 05 01'))).toThrow('field 2 runs past the end of the message')
  // a trainer that cuts off what follows the heart rate is still heard
  expect(parseIndoorBikeData(bytes('01 0a 8c'), { through: 'heartRate' }).heartRateBpm).toBe(0x8c)
})

it('commands carry what the trainer can take', () => {
  expect(encodeSetTargetPower(250.4)).toEqual(bytes('05 fa 00'))
  // Clamped to -32768, the lowest signed 16-bit number, whose low byte comes first.
  expect(encodeSetTargetPower(-40_000)).toEqual(bytes('05 00 80'))
  // The highest level that fits: 255 tenths fill the byte, and the next tenth has to throw.
  expect(encodeSetTargetResistance(25.5)).toEqual(bytes('04 ff'))
  expect(() => encodeSetTargetResistance(25.6)).toThrow('FTMS carries levels from 0 to 25.5.')
})

it('buttons survive the way through their 32-bit mask', () => {
  // The names stand in the order in which the parser lists them, as the comparison of arrays
  // depends on order. Plus has a bit above the lowest byte, so more than one byte of the mask is
  // put to use.
  const pressed = ['left', 'z', 'plus'] as const
  expect(parseZwiftFrame(buttonsFrame(bitmapFromPressed(pressed)))).toMatchObject({ pressed })
  // The edges of the encoding: 127 is the last value in one byte, 128 the first that needs two,
  // and 0xffffffff fills all five and would turn negative if signed shifts were used.
  for (const value of [0, 127, 128, 0xffff_ffff]) expect(readVarint(writeVarint(value), 0).value).toBe(value)
})

it('random bytes never cause anything but a parse error', () => {
  // The fixed seed gives the same frames on each run, so a failure can be repeated.
  const random = seededRandom(7)
  const all = Object.values(parsers)
  for (let round = 0; round < 100_000; round += 1) {
    // Frames have 0 to 23 bytes, so empty ones and ones cut off in the middle of a field both
    // occur.
    const frame = Uint8Array.from({ length: Math.floor(random() * 24) }, () => Math.floor(random() * 256))
    try {
      // Thirteen parsers take turns, so each sees about 7,700 frames. The results are not looked
      // at, only what is thrown.
      all[round % all.length]?.(frame)
    } catch (error) {
      // A RangeError or TypeError is thrown on and fails the test: it would mean that a parser
      // used a value before checking it.
      if (!(error instanceof ParseError)) throw error
    }
  }
})
