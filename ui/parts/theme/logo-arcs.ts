const center = 512
const radius = 228
const sweep = 270
const gap = 9
const firstAngle = 135
const count = 7
const span = (sweep - (count - 1) * gap) / count

/** The paths of the mark's arcs, clockwise from the lower left, open at the bottom. */
export const logoArcs: readonly string[] = Array.from({ length: count }, (_, index) => {
  const start = firstAngle + index * (span + gap)
  return `M ${pointAt(start)} A ${radius} ${radius} 0 0 1 ${pointAt(start + span)}`
})

/** Angles count clockwise from the right, in degrees. */
function pointAt(angle: number): string {
  const radians = (angle * Math.PI) / 180
  return `${(center + radius * Math.cos(radians)).toFixed(1)} ${(center + radius * Math.sin(radians)).toFixed(1)}`
}
