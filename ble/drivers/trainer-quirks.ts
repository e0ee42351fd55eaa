/** How a model departs from what it says of itself. */
export interface TrainerQuirks {
  readonly id: string
  readonly spinDown: 'auto' | 'unsupported'
  /** Takes the place of the targets that the trainer names. */
  readonly supportedOpcodes?: readonly number[]
}

const defaultQuirks: TrainerQuirks = { id: 'default', spinDown: 'auto' }

const quirksByName: readonly { readonly name: RegExp; readonly quirks: Partial<TrainerQuirks> }[] = [
  { name: /zwift hub/i, quirks: { id: 'zwift-hub', spinDown: 'auto' } },
]

export function trainerQuirksFor(advertisedName = ''): TrainerQuirks {
  return { ...defaultQuirks, ...quirksByName.find(({ name }) => name.test(advertisedName))?.quirks }
}
