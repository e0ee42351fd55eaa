/** The part of a workout that a graph shows, in workout seconds. */
export interface TimeWindow {
  readonly from: number
  readonly to: number
}

/** How far the rider comes in a window before it moves on. */
const rampViewLead = 0.75
const pageShare = 0.35

/** A window of fixed length that moves on in pages: a graph that crept along would never rest. */
export function pagedWindow(elapsed: number, length: number): TimeWindow {
  const beyond = elapsed - rampViewLead * length
  const page = length > 0 && beyond >= 0 ? Math.floor(beyond / (pageShare * length)) + 1 : 0
  const from = Math.round(page * pageShare * length)
  return { from, to: from + length }
}
