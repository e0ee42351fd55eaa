/**
 * The weeks of a plan in the order that suits a rider with time for so many of them. The hard ones still build on each
 * other, and an easy one ends each of their blocks: what comes next is hard again, or the event. Those that there is no
 * time for stand at the end.
 */
export function weeksInTime<Week extends { readonly isRecovery: boolean }>(
  weeks: readonly Week[],
  count: number,
  endsWithEvent: boolean,
): readonly Week[] {
  const easy = weeks.filter(({ isRecovery }) => isRecovery)
  const hard = weeks.filter(({ isRecovery }) => !isRecovery)
  const weeksInBlock = weeks.findIndex(({ isRecovery }) => isRecovery) + 1
  // nobody needs to rest from a single week, unless for the event
  const shortest = endsWithEvent ? 2 : 3
  const blocks = Math.min(Math.round(count / weeksInBlock), Math.floor(count / shortest))
  if (count >= weeks.length || blocks === 0 || blocks > easy.length) return weeks
  const ends = Array.from({ length: blocks }, (_, block) => Math.round(((block + 1) * count) / blocks))
  const ridden = Array.from(
    { length: count },
    (_, index) => (ends.includes(index + 1) ? easy : hard).shift()!,
  )
  return [...ridden, ...easy, ...hard]
}
