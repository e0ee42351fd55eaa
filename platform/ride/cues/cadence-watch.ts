/** Tells a rider who pedals too slowly, after some seconds and not again at once. */
interface CadenceWatch {
  readonly secondsBelow: number
  readonly sinceSound: number
  readonly isLow: boolean
  /** The alert is to sound in this second. */
  readonly sounds: boolean
}

const secondsToAlert = 5
const secondsBetweenSounds = 15

export const cadenceWatchStart: CadenceWatch = {
  secondsBelow: 0,
  sinceSound: secondsBetweenSounds,
  isLow: false,
  sounds: false,
}

/** A rider who does not pedal, or whose cadence is not known, is not too slow. */
export function watchCadence(
  { secondsBelow, sinceSound }: CadenceWatch,
  cadenceRpm: number | undefined,
  floorRpm: number,
): CadenceWatch {
  const below = cadenceRpm && cadenceRpm < floorRpm ? secondsBelow + 1 : 0
  const isLow = below >= secondsToAlert
  const sounds = isLow && sinceSound + 1 >= secondsBetweenSounds
  return { secondsBelow: below, sinceSound: sounds ? 0 : sinceSound + 1, isLow, sounds }
}
