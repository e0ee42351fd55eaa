const stepsInMinutes = [1, 2, 5, 10, 15, 20, 30, 60, 120, 180, 240]
const mostTicks = 7

/** The minutes at which a time scale is labelled, so few that they never touch. */
export function timeTicks(seconds: number): readonly number[] {
  const minutes = seconds / 60
  const step = stepsInMinutes.find((candidate) => minutes / candidate <= mostTicks) ?? 360
  return Array.from({ length: Math.ceil(minutes / step) - 1 }, (_, index) => (index + 1) * step)
}
