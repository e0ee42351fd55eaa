/** Where in the last week of a plan the event comes, if it leads to one. */
export type EventInWeek = 'early' | 'late' | undefined

/**
 * The weeks of a plan in the order that suits a rider with time for so many of them. The hard ones still build on each
 * other, and an easy one ends each of their blocks: what comes next is hard again, or the event. When that comes early
 * in the last week, the rider rests the week before, too. Those that there is no time for stand at the end.
 */
export function weeksInTime<Week extends { readonly isRecovery: boolean }>(
  weeks: readonly Week[],
  count: number,
  event: EventInWeek,
): readonly Week[] {
  if (count >= weeks.length) return weeks
  const easy = weeks.filter(({ isRecovery }) => isRecovery)
  const hard = weeks.filter(({ isRecovery }) => !isRecovery)
  const weeksInBlock = weeks.findIndex(({ isRecovery }) => isRecovery) + 1
  // nobody needs to rest from a single week, unless for the event
  const shortest = event ? 2 : 3
  const before = event === 'early' ? count - 1 : count
  const blocks = Math.min(Math.round(before / weeksInBlock), Math.floor(before / shortest), easy.length)
  const ends = Array.from({ length: blocks }, (_, block) => Math.round(((block + 1) * before) / blocks))
  const ridden = Array.from({ length: count }, (_, index) => {
    const isEasy = (ends.includes(index + 1) || index >= before) && easy.length > 0
    return (isEasy ? easy : hard).shift()!
  })
  return [...ridden, ...easy, ...hard]
}
