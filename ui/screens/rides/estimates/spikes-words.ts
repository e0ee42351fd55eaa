/*
 * Words a set of power spikes as one phrase: their seconds first, then the highest peak in whole
 * watts.
 */
import { maxOfPresent } from '#core/base/statistics.ts'
import type { PowerSpikes } from '#core/contract/records/ride-records.ts'
import { secondsOf } from '#core/training/rides/seconds-of.ts'
import { countNoun, formatCount } from '#core/words/numbers.ts'

/** `4 seconds at up to 1,840 W` */
export function spikesWords({ spikes }: PowerSpikes): string {
  const peak = maxOfPresent(spikes, ({ peakWatts }) => peakWatts) ?? 0
  // With a single spike the peak is exact, so the hedge appears from two spikes on.
  const upTo = spikes.length > 1 ? 'up to ' : ''
  return `${countNoun(spikeSeconds({ spikes }), 'second', 'seconds')} at ${upTo}${formatCount(Math.round(peak))} W`
}

export function spikeSeconds({ spikes }: PowerSpikes): number {
  return secondsOf(spikes)
}
