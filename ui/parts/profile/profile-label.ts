import { formatDuration } from '#core/words/durations.ts'
import type { ProfileDrawing } from './profile-drawing.ts'
import type { RampContinuation } from './ramp-test-steps.ts'

export type ProfileState = 'plan' | 'ridden' | 'traced' | 'ghost'

/** What the picture is called for assistive technology. */
export function profileLabel(
  state: ProfileState,
  drawing: Pick<ProfileDrawing, 'duration' | 'maxPct'> | undefined,
  riddenSeconds: number,
  cut: boolean,
): string {
  const ridden = formatDuration(riddenSeconds)
  if (!drawing) return `Ride profile: ${ridden}, no workout`
  const planned = formatDuration(drawing.duration)
  if (state === 'plan' || state === 'ghost') {
    const target = drawing.maxPct > 0 ? `up to ${Math.round(drawing.maxPct)}% of FTP` : 'no target'
    return `Workout profile: ${planned}, ${target}`
  }
  if (cut) return `Ridden: ${ridden} of ${planned}, cut short`
  return riddenSeconds < drawing.duration - 0.5
    ? `Ridden: ${ridden} of ${planned}`
    : `Ridden: ${planned}, the whole workout`
}

export function rampTestLabel({ startPct, stepPct, stepSeconds }: RampContinuation): string {
  const start = Math.round(startPct)
  return `Ramp test profile: steps from ${start}% of FTP, ${stepPct}% higher every ${formatDuration(stepSeconds)}, until you can’t hold them`
}
