/** The item with the latest day or instant, the first of equals. */
export function latestBy<Item>(items: readonly Item[], timeOf: (item: Item) => string): Item | undefined {
  return items.reduce<Item | undefined>(
    (latest, item) => (latest !== undefined && timeOf(latest) >= timeOf(item) ? latest : item),
    undefined,
  )
}
