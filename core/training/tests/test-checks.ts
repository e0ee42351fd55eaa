import { present } from '../../base/present.ts'
import { recordOf } from '../../base/unknown-values.ts'
import type { HeartTestLayout, RampTestLayout } from '../../contract/records/checkpoint-records.ts'
import type {
  HeartTestOutcome,
  HeartTestStage,
  RampTestOutcome,
  RideTest,
} from '../../contract/records/ride-records.ts'
import { heartTestStages } from './test-layouts.ts'

/*
 * Each check gives a copy with the known fields only, or throws on the first fault. Its fields stand in the
 * order in which they are tested.
 */

export function checkHeartTest(value: unknown, stepCount: number): HeartTestLayout {
  const { fail, whole, flag, list } = checksOf('Invalid heart-rate test')
  const test = recordOf(value)
  if (test?.kind !== 'heart') return fail('not a heart-rate test')
  const lastFirstStage = Math.max(0, stepCount - heartTestStages.length - 1)
  const firstStageIndex = whole(test.firstStageIndex, 0, lastFirstStage, 'first stage')
  const recoveryIndex = firstStageIndex + heartTestStages.length
  return {
    kind: 'heart',
    firstStageIndex,
    recoveryIndex: whole(test.recoveryIndex, recoveryIndex, recoveryIndex, 'recovery'),
    maxHeartRateBpm: whole(test.maxHeartRateBpm, 100, 250, 'max'),
    riderMaxHeartRateBpm: whole(test.riderMaxHeartRateBpm, 100, 250, 'rider max'),
    targetsBpm: list(test.targetsBpm, heartTestStages.length, 'targets').map((bpm) =>
      whole(bpm, 40, 240, 'targets'),
    ),
    newSeries: flag(test.newSeries, 'series'),
  }
}

export function checkRampTest(value: unknown, stepCount: number): RampTestLayout {
  const { fail, whole, number, optionalWhole } = checksOf('Invalid ramp test')
  const test = recordOf(value)
  if (test?.kind !== 'ramp') return fail('not a ramp test')
  const warmupSteps = whole(test.warmupSteps, 0, stepCount, 'warm-up steps')
  const cooldownSteps = whole(test.cooldownSteps, 0, stepCount, 'cool-down steps')
  if (warmupSteps + cooldownSteps > stepCount) return fail('more parts than steps')
  return present({
    kind: 'ramp',
    warmupSteps,
    cooldownSteps,
    stepSeconds: whole(test.stepSeconds, 1, 3600, 'step length'),
    stepPct: number(test.stepPct, 0.1, 100, 'step size'),
    startPct: number(test.startPct, 0, 1000, 'start'),
    rampStepsAtStart: optionalWhole(test.rampStepsAtStart, 1, 5000, 'ramp steps at start'),
  })
}

export function checkRideTest(value: unknown, maxSeconds: number): RideTest {
  const { fail, whole, number, optionalWhole } = checksOf('Invalid ride test')
  const test = recordOf(value)
  if (test?.kind === 'heart') {
    return test.result === undefined
      ? { kind: 'heart' }
      : { kind: 'heart', result: checkHeartTestResult(test.result) }
  }
  if (test?.kind !== 'ramp') return fail('not a ramp test')
  if (test.result === undefined) return { kind: 'ramp' }
  const outcome = recordOf(test.result)
  if (!outcome) return fail('result')
  const result: RampTestOutcome = present({
    ftpWatts: whole(outcome.ftpWatts, 0, 3000, 'FTP'),
    bestMinuteWatts: whole(outcome.bestMinuteWatts, 0, 3000, 'best minute'),
    factor: number(outcome.factor, 0.5, 1, 'factor'),
    topTargetWatts: whole(outcome.topTargetWatts, 0, 3000, 'top target'),
    topPct: whole(outcome.topPct, 0, 1000, 'top %'),
    rampSeconds: whole(outcome.rampSeconds, 0, maxSeconds, 'ramp seconds'),
    peakHeartRateBpm: optionalWhole(outcome.peakHeartRateBpm, 30, 250, 'peak heart rate'),
  })
  return { kind: 'ramp', result }
}

export function checkHeartTestResult(value: unknown): HeartTestOutcome {
  const { fail, whole, flag, list, optionalWhole } = checksOf('Invalid heart-rate test result')
  const result = recordOf(value)
  if (!result) return fail('not an object')
  const checkStage = (entry: unknown): HeartTestStage => {
    const stage = recordOf(entry)
    if (!stage) return fail('a stage')
    return present({
      pct: whole(stage.pct, 40, 95, 'a stage %'),
      targetBpm: whole(stage.targetBpm, 40, 240, 'a stage target'),
      watts: optionalWhole(stage.watts, 0, 3000, 'a stage watts'),
      bpm: optionalWhole(stage.bpm, 30, 250, 'a stage heart rate'),
      reached: flag(stage.reached, 'a stage reached'),
    })
  }
  return present({
    stages: list(result.stages, heartTestStages.length, 'stages').map(checkStage),
    recoveryBpm: optionalWhole(result.recoveryBpm, -100, 150, 'recovery'),
    howHard: optionalWhole(result.howHard, 1, 5, 'how hard'),
    maxHeartRateBpm: whole(result.maxHeartRateBpm, 100, 250, 'max'),
    riderMaxHeartRateBpm: whole(result.riderMaxHeartRateBpm, 100, 250, 'rider max'),
    newSeries: flag(result.newSeries, 'series'),
  })
}

function checksOf(fault: string) {
  const fail = (what: string): never => {
    throw new Error(`${fault}: ${what}`)
  }
  const number = (value: unknown, min: number, max: number, what: string): number =>
    typeof value === 'number' && value >= min && value <= max ? value : fail(what)
  const whole = (value: unknown, min: number, max: number, what: string): number =>
    Number.isInteger(value) ? number(value, min, max, what) : fail(what)
  return {
    fail,
    number,
    whole,
    optionalWhole: (value: unknown, min: number, max: number, what: string): number | undefined =>
      value === undefined ? undefined : whole(value, min, max, what),
    flag: (value: unknown, what: string): boolean => (typeof value === 'boolean' ? value : fail(what)),
    list: (value: unknown, length: number, what: string): readonly unknown[] =>
      Array.isArray(value) && value.length === length ? value : fail(what),
  }
}
