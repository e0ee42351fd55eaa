import type { TodayCardsPick } from '#core/contract/settings/app-settings.ts'
import type { SettingCell } from '#platform/setting-cells.ts'

const keptMs = 18 * 3_600_000

/** The pick goes on for 18 hours; after that, or without one, another card comes. */
export function pickTodayCards(
  stored: TodayCardsPick | undefined,
  eligibleIds: readonly string[],
  now: number,
  random: () => number,
): TodayCardsPick {
  const isEligible = (id: string) => eligibleIds.includes(id)
  const dismissed = stored?.dismissed.filter(isEligible) ?? []
  const isOpen = (id: string) => isEligible(id) && !dismissed.includes(id)
  if (stored && now >= stored.since && now - stored.since < keptMs) {
    return { shown: stored.shown.filter(isOpen).slice(0, 1), since: stored.since, dismissed }
  }
  const open = eligibleIds.filter(isOpen)
  const wasShown = (id: string) => stored?.shown.includes(id) ?? false
  const order = [
    ...shuffled(
      open.filter((id) => !wasShown(id)),
      random,
    ),
    ...open.filter(wasShown),
  ]
  return { shown: order.slice(0, 1), since: now, dismissed }
}

export function closeTodayCard(pick: TodayCardsPick, id: string): TodayCardsPick {
  return {
    ...pick,
    shown: pick.shown.filter((shown) => shown !== id),
    dismissed: [...new Set([...pick.dismissed, id])],
  }
}

/** On top of what is stored: a pick that began while that couldn't be read knows no card closed before. */
export async function keepClosedCard(
  stored: SettingCell<TodayCardsPick | undefined>,
  pick: TodayCardsPick,
  id: string,
): Promise<void> {
  await stored.refresh()
  const dismissed = [...(stored.get()?.dismissed ?? []), ...pick.dismissed]
  stored.remember(closeTodayCard({ ...pick, dismissed }, id))
}

function shuffled(ids: readonly string[], random: () => number): string[] {
  const order = [...ids]
  for (let place = order.length - 1; place > 0; place -= 1) {
    const other = Math.floor(random() * (place + 1))
    ;[order[place], order[other]] = [order[other]!, order[place]!]
  }
  return order
}
