import type { RideSample } from '#core/contract/records/ride-records.ts'

/** What one second held, the target beside the power it was meant for. */
export function readingWords(sample: RideSample | undefined): readonly string[] {
  if (!sample) return ['not ridden']
  const { targetWatts, cadenceRpm, heartRateBpm } = sample
  const watts = sample.powerWatts ?? sample.estimatedWatts
  const target = targetWatts === undefined ? '' : ` of ${Math.round(targetWatts)} W`
  return [
    ...(watts === undefined ? [] : [`${Math.round(watts)} W${target}`]),
    ...(cadenceRpm === undefined ? [] : [`${Math.round(cadenceRpm)} rpm`]),
    ...(heartRateBpm === undefined ? [] : [`${Math.round(heartRateBpm)} bpm`]),
  ]
}
