export type DetailAction =
  | 'takePick'
  | 'replace'
  | 'restore'
  | 'move'
  | 'moveToToday'
  | 'skip'
  | 'remove'
  | 'similar'
  | 'customize'
  | 'add'

export interface ArrangedActions {
  /** The main button where there is none to ride. */
  readonly lead?: DetailAction | undefined
  readonly leadFilled: boolean
  readonly beside?: DetailAction | undefined
  /** Groups of the More menu. */
  readonly menu: readonly (readonly DetailAction[])[]
}

const leadOrder = ['replace', 'restore', 'move', 'moveToToday'] as const satisfies readonly DetailAction[]
const menuGroups: readonly (readonly DetailAction[])[] = [
  ['replace', 'restore', 'move', 'moveToToday', 'skip', 'remove'],
  ['similar', 'customize', 'add'],
]

/** Puts what can be done with a workout into its buttons and their menu. */
export function arrangeDetailActions({
  available,
  canRide,
  picked,
  settled,
}: {
  readonly available: ReadonlySet<DetailAction>
  readonly canRide: boolean
  /** Another workout is shown than the one that was opened. */
  readonly picked: boolean
  readonly settled: boolean
}): ArrangedActions {
  if (picked) {
    const similar = available.has('similar') ? 'similar' : undefined
    if (!available.has('takePick')) return { beside: similar, leadFilled: false, menu: [] }
    return canRide
      ? { beside: 'takePick', leadFilled: false, menu: similar ? [[similar]] : [] }
      : { lead: 'takePick', beside: similar, leadFilled: true, menu: [] }
  }
  const chosen =
    leadOrder.find((action) => available.has(action)) ?? (available.has('add') ? 'add' : undefined)
  return {
    ...(chosen && (canRide ? { beside: chosen } : { lead: chosen })),
    leadFilled: chosen !== undefined && !canRide && !settled,
    menu: menuGroups
      .map((group) => group.filter((action) => available.has(action) && action !== chosen))
      .filter((group) => group.length > 0),
  }
}
