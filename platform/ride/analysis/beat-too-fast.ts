import type { HeartTestStage } from '#core/contract/records/ride-records.ts'

const toleratedBpm = 5

/** Whether the heart beat so much faster than a stage of a heart-rate test asked that it tells nothing of that heart rate. */
export function beatTooFast({ bpm, targetBpm }: HeartTestStage): boolean {
  return bpm !== undefined && bpm > targetBpm + toleratedBpm
}
