import { isWithin, recordOf } from '../../base/unknown-values.ts'
import {
  flag,
  oneOf,
  optional,
  passing,
  type Reader,
  record,
  refuse,
  whole,
} from '../../contract/inputs/readers.ts'
import type { HeartTestLayout, RampTestLayout } from '../../contract/records/checkpoint-records.ts'
import type { HeartTestOutcome, RideTest } from '../../contract/records/ride-records.ts'
import { heartTestStages } from './test-layouts.ts'

// Each check gives a copy with the known fields only, or names the first fault in the order of the fields.

const heartFault = (what: string) => `Invalid heart-rate test: ${what}`
const rampFault = (what: string) => `Invalid ramp test: ${what}`
const rideFault = (what: string) => `Invalid ride test: ${what}`
const resultFault = (what: string) => `Invalid heart-rate test result: ${what}`

const stageCount = heartTestStages.length

export function checkHeartTest(value: unknown, stepCount: number): HeartTestLayout {
  const lastFirstStage = Math.max(0, stepCount - stageCount - 1)
  const { kind, firstStageIndex } = record(
    {
      kind: oneOf(['heart'], heartFault('not a heart-rate test')),
      firstStageIndex: whole(heartFault('first stage'), 0, lastFirstStage),
    },
    heartFault('not a heart-rate test'),
  )(value)
  const recoveryIndex = firstStageIndex + stageCount
  const rest = record(
    {
      recoveryIndex: whole(heartFault('recovery'), recoveryIndex, recoveryIndex),
      maxHeartRateBpm: whole(heartFault('max'), 100, 250),
      riderMaxHeartRateBpm: whole(heartFault('rider max'), 100, 250),
      targetsBpm: eachStage(whole(heartFault('targets'), 40, 240), heartFault('targets')),
      newSeries: flag(heartFault('series')),
    },
    heartFault('not a heart-rate test'),
  )
  return { kind, firstStageIndex, ...rest(value) }
}

export function checkRampTest(value: unknown, stepCount: number): RampTestLayout {
  const test = record(
    {
      kind: oneOf(['ramp'], rampFault('not a ramp test')),
      warmupSteps: whole(rampFault('warm-up steps'), 0, stepCount),
      cooldownSteps: whole(rampFault('cool-down steps'), 0, stepCount),
      stepSeconds: whole(rampFault('step length'), 1, 3600),
      stepPct: within(rampFault('step size'), 0.1, 100),
      startPct: within(rampFault('start'), 0, 1000),
      rampStepsAtStart: optional(whole(rampFault('ramp steps at start'), 1, 5000)),
    },
    rampFault('not a ramp test'),
  )(value)
  if (test.warmupSteps + test.cooldownSteps > stepCount) return refuse(rampFault('more parts than steps'))
  return test
}

export function checkRideTest(value: unknown, maxSeconds: number): RideTest {
  if (recordOf(value)?.kind === 'heart') return heartRideTest(value)
  const result = record(
    {
      ftpWatts: whole(rideFault('FTP'), 0, 3000),
      bestMinuteWatts: whole(rideFault('best minute'), 0, 3000),
      factor: within(rideFault('factor'), 0.5, 1),
      topTargetWatts: whole(rideFault('top target'), 0, 3000),
      topPct: whole(rideFault('top %'), 0, 1000),
      rampSeconds: whole(rideFault('ramp seconds'), 0, maxSeconds),
      peakHeartRateBpm: optional(whole(rideFault('peak heart rate'), 30, 250)),
    },
    rideFault('result'),
  )
  const noTest = rideFault('not a ramp test')
  return record({ kind: oneOf(['ramp'], noTest), result: optional(result) }, noTest)(value)
}

const stage = record(
  {
    pct: whole(resultFault('a stage %'), 40, 95),
    targetBpm: whole(resultFault('a stage target'), 40, 240),
    watts: optional(whole(resultFault('a stage watts'), 0, 3000)),
    bpm: optional(whole(resultFault('a stage heart rate'), 30, 250)),
    reached: flag(resultFault('a stage reached')),
  },
  resultFault('a stage'),
)

export const checkHeartTestResult: Reader<HeartTestOutcome> = record(
  {
    stages: eachStage(stage, resultFault('stages')),
    recoveryBpm: optional(whole(resultFault('recovery'), -100, 150)),
    howHard: optional(whole(resultFault('how hard'), 1, 5)),
    maxHeartRateBpm: whole(resultFault('max'), 100, 250),
    riderMaxHeartRateBpm: whole(resultFault('rider max'), 100, 250),
    newSeries: flag(resultFault('series')),
  },
  resultFault('not an object'),
)

const heartRideTest: Reader<RideTest> = record(
  { kind: oneOf(['heart'], rideFault('not a heart-rate test')), result: optional(checkHeartTestResult) },
  rideFault('not a heart-rate test'),
)

function eachStage<T>(read: Reader<T>, refusal: string): Reader<readonly T[]> {
  return (value) =>
    Array.isArray(value) && value.length === stageCount ? value.map((each) => read(each)) : refuse(refusal)
}

function within(refusal: string, min: number, max: number): Reader<number> {
  return passing((value): value is number => isWithin(value, { min, max }), refusal)
}
